import { createWriteStream, mkdtempSync, rmSync } from 'node:fs'
import {
  copyFile,
  mkdir,
  open,
  readFile,
  readdir,
  rename,
  rm,
  stat,
  writeFile,
} from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { fileURLToPath, pathToFileURL } from 'node:url'
import { exchange, plainHeaders } from '@/platform/exchange.node'
import { makeFiles } from '@/platform/local-files'

const root = mkdtempSync(join(tmpdir(), 'orivane-'))

export const files = makeFiles({
  documentDirectory: `${pathToFileURL(root).href}/files/`,
  cacheDirectory: `${pathToFileURL(root).href}/cache/`,
  async info(uri) {
    const found = await stat(fileURLToPath(uri)).catch((error: NodeJS.ErrnoException) => {
      if (error.code === 'ENOENT' || error.code === 'ENOTDIR') return null
      throw error
    })
    if (!found) return null
    const modifiedMs = Math.floor(found.mtimeMs)
    return found.isDirectory()
      ? { kind: 'directory', size: 0, modifiedMs }
      : { kind: 'file', size: found.size, modifiedMs }
  },
  list: (uri) => readdir(fileURLToPath(uri)),
  makeDirectory: async (uri) => void (await mkdir(fileURLToPath(uri), { recursive: true })),
  copy: (from, to) => copyFile(fileURLToPath(from), fileURLToPath(to)),
  rename: (from, to) => rename(fileURLToPath(from), fileURLToPath(to)),
  remove: (uri) => rm(fileURLToPath(uri), { recursive: true }),
  readText: (uri) => readFile(fileURLToPath(uri), 'utf8'),
  async readBytes(uri, offset, length) {
    const file = await open(fileURLToPath(uri))
    try {
      const { size } = await file.stat()
      const bytes = new Uint8Array(Math.max(0, Math.min(length, size - offset)))
      const { bytesRead } = await file.read(bytes, 0, bytes.length, offset)
      return bytes.subarray(0, bytesRead)
    } finally {
      await file.close()
    }
  },
  write: (uri, content) => writeFile(fileURLToPath(uri), content),
  async download(address, to, headers, stop) {
    const answer = await exchange({ method: 'GET', url: new URL(address), headers }, stop)
    await pipeline(answer, createWriteStream(fileURLToPath(to)))
    return { status: answer.statusCode ?? 0, headers: plainHeaders(answer) }
  },
  toViewUri: async (uri) => uri,
})

/** Removes every file and directory, as on a new phone. */
export function emptyFiles() {
  for (const directory of [files.documentDirectory, files.cacheDirectory]) {
    rmSync(fileURLToPath(directory), { recursive: true, force: true })
  }
}

import { readFileUri } from '@/platform/file-uri'
import { makeFiles } from '@/platform/local-files'

/** Every current browser can rename, though its types don't tell. */
type MovableFile = FileSystemFileHandle & {
  move(directory: FileSystemDirectoryHandle, name: string): Promise<void>
}

const wasNamed = (error: unknown, ...names: string[]) =>
  error instanceof DOMException && names.includes(error.name)

/** The browser's private file system holds what the URIs name, directory by directory. */
async function openDirectory(names: readonly string[], create = false) {
  let directory = await navigator.storage.getDirectory()
  for (const name of names) directory = await directory.getDirectoryHandle(name, { create })
  return directory
}

async function openParent(uri: string) {
  const names = readFileUri(uri)!
  const name = names.pop()!
  return { directory: await openDirectory(names), name }
}

async function openFile(uri: string, create = false): Promise<MovableFile> {
  const { directory, name } = await openParent(uri)
  return (await directory.getFileHandle(name, { create })) as MovableFile
}

async function write(uri: string, content: FileSystemWriteChunkType) {
  const writable = await (await openFile(uri, true)).createWritable()
  await writable.write(content)
  await writable.close()
}

/** The file as the browser's own object, or null when there is none. */
export async function openStoredFile(uri: string): Promise<File | null> {
  if (!readFileUri(uri)) return null
  try {
    return await (await openFile(uri)).getFile()
  } catch (error) {
    if (wasNamed(error, 'NotFoundError', 'TypeMismatchError')) return null
    throw error
  }
}

// An address keeps its file open for the page's whole life, so each file has one and loses it when the
// file changes or goes.
const views = new Map<string, { address: string; size: number; lastModified: number }>()

function closeViews(uri: string) {
  for (const [key, { address }] of views) {
    if (key !== uri && !key.startsWith(`${uri}/`)) continue
    URL.revokeObjectURL(address)
    views.delete(key)
  }
}

export const files = makeFiles({
  documentDirectory: 'file:///orivane/files/',
  cacheDirectory: 'file:///orivane/cache/',
  async info(uri) {
    const file = await openStoredFile(uri)
    if (file) return { kind: 'file', size: file.size, modifiedMs: file.lastModified }
    try {
      await openDirectory(readFileUri(uri)!)
      return { kind: 'directory', size: 0, modifiedMs: 0 }
    } catch (error) {
      if (wasNamed(error, 'NotFoundError', 'TypeMismatchError')) return null
      throw error
    }
  },
  async list(uri) {
    const names: string[] = []
    for await (const name of (await openDirectory(readFileUri(uri)!)).keys()) names.push(name)
    return names
  },
  makeDirectory: async (uri) => void (await openDirectory(readFileUri(uri)!, true)),
  copy: async (from, to) => write(to, await (await openFile(from)).getFile()),
  async rename(from, to) {
    const file = await openFile(from)
    const { directory, name } = await openParent(to)
    await file.move(directory, name)
    closeViews(from)
    closeViews(to)
  },
  async remove(uri) {
    const { directory, name } = await openParent(uri)
    await directory.removeEntry(name, { recursive: true })
    closeViews(uri)
  },
  readText: async (uri) => (await (await openFile(uri)).getFile()).text(),
  async readBytes(uri, offset, length) {
    const file = await (await openFile(uri)).getFile()
    return new Uint8Array(await file.slice(offset, offset + length).arrayBuffer())
  },
  write: (uri, content) => write(uri, content as FileSystemWriteChunkType),
  async download(address, to, headers, stop) {
    const answer = await fetch(address, { headers, signal: stop, credentials: 'omit' })
    const writable = await (await openFile(to, true)).createWritable()
    if (answer.body) await answer.body.pipeTo(writable)
    else await writable.close()
    return { status: answer.status, headers: Object.fromEntries(answer.headers) }
  },
  async toViewUri(uri) {
    const file = await openStoredFile(uri)
    if (!file) return uri
    const { size, lastModified } = file
    const view = views.get(uri)
    if (view && view.size === size && view.lastModified === lastModified) return view.address
    closeViews(uri)
    const address = URL.createObjectURL(file)
    views.set(uri, { address, size, lastModified })
    return address
  },
})

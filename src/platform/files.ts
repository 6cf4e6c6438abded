import { Directory, File, FileMode, Paths } from 'expo-file-system'
// The newer calls delete a file before they move another one over it; these rename in one step. Only
// these tell the status and headers of a download, too.
import {
  copyAsync,
  createDownloadResumable,
  deleteAsync,
  moveAsync,
  readDirectoryAsync,
} from 'expo-file-system/legacy'
import { makeFiles } from '@/platform/local-files'

export const files = makeFiles({
  documentDirectory: Paths.document.uri,
  cacheDirectory: Paths.cache.uri,
  async info(uri) {
    const { exists, isDirectory } = Paths.info(uri)
    if (!exists) return null
    if (isDirectory) {
      return { kind: 'directory', size: 0, modifiedMs: 0 }
    }
    const { size, modificationTime } = new File(uri).info()
    return { kind: 'file', size: size ?? 0, modifiedMs: modificationTime ?? 0 }
  },
  list: readDirectoryAsync,
  makeDirectory: async (uri) =>
    new Directory(uri).create({ intermediates: true, idempotent: true }),
  copy: (from, to) => copyAsync({ from, to }),
  rename: (from, to) => moveAsync({ from, to }),
  remove: (uri) => deleteAsync(uri, { idempotent: true }),
  readText: (uri) => new File(uri).text(),
  async readBytes(uri, offset, length) {
    const file = new File(uri)
    if (offset === 0 && length >= file.size) return file.bytes()
    const handle = file.open(FileMode.ReadOnly)
    try {
      handle.offset = offset
      return await handle.readBytes(Math.min(length, file.size))
    } finally {
      handle.close()
    }
  },
  write: (uri, content) => new File(uri).write(content),
  async download(address, to, headers, stop) {
    const task = createDownloadResumable(address, to, { headers })
    stop.addEventListener('abort', () => void task.cancelAsync())
    // Unless it is cancelled, also one that has ended goes on listening to the progress of others.
    const answer = await task.downloadAsync().finally(() => task.cancelAsync())
    if (!answer) throw new Error('Stopped')
    return {
      status: answer.status,
      headers: Object.fromEntries(
        Object.entries(answer.headers).map(([name, value]) => [name.toLowerCase(), value]),
      ),
    }
  },
  toViewUri: async (uri) => uri,
})

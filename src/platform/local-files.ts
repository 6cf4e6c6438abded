import { withinLimits } from '@/platform/exchange-limits'
import { readFileUri, writeFileUri } from '@/platform/file-uri'
import type { Download, FileInfo, Files } from '@/platform/files.types'
import { random } from '@/platform/random'

/**
 * The plain calls in which the phone, the browser and Node differ. They get checked URIs only, without a
 * slash at the end, and what they read, copy or rename is there.
 */
export interface FileCalls {
  readonly documentDirectory: string
  readonly cacheDirectory: string
  info(uri: string): Promise<FileInfo | null>
  list(directory: string): Promise<string[]>
  makeDirectory(directory: string): Promise<void>
  copy(from: string, to: string): Promise<void>
  /** In one step, also over a file that stands there. */
  rename(from: string, to: string): Promise<void>
  remove(uri: string): Promise<void>
  readText(uri: string): Promise<string>
  readBytes(uri: string, offset: number, length: number): Promise<Uint8Array>
  write(uri: string, content: string | Uint8Array): Promise<void>
  /** Saves the answer's body whatever its status. */
  download(
    address: string,
    to: string,
    headers: Record<string, string>,
    stop: AbortSignal,
  ): Promise<Download>
  toViewUri(uri: string): Promise<string>
}

export function makeFiles(calls: FileCalls): Files {
  const { documentDirectory, cacheDirectory } = calls
  const roots = [documentDirectory, cacheDirectory].map((uri) => writeFileUri(readFileUri(uri)!))

  function locate(uri: string): string | null {
    const names = readFileUri(uri)
    return names && writeFileUri(names)
  }

  const rootOf = (place: string) => roots.find((root) => place.startsWith(`${root}/`))

  function locateOwn(uri: string): string {
    const place = locate(uri)
    if (!place || !rootOf(place)) throw new Error('FILE_URI_REFUSED')
    return place
  }

  async function requireFile(uri: string): Promise<string> {
    const file = locate(uri)
    if (!file || (await calls.info(file))?.kind !== 'file') throw new Error('FILE_NOT_FOUND')
    return file
  }

  let leftoversGone: Promise<void> | undefined

  /** An earlier run that was killed may have left half a picture, which nothing else would ever remove. */
  async function removeLeftovers() {
    for (const root of roots)
      if (await calls.info(`${root}/parts`)) await calls.remove(`${root}/parts`)
  }

  /**
   * Fills a file under a passing name and then gives it its own, so that a broken one never stands there. The
   * passing name is in the same of the two directories: phones that count them apart rename nothing across.
   */
  async function replace<Result>(
    uri: string,
    fill: (part: string) => Promise<Result>,
    isWhole: (result: Result) => boolean = () => true,
  ): Promise<Result> {
    const target = locateOwn(uri)
    const parts = `${rootOf(target)}/parts`
    const part = `${parts}/${random.uuid()}`
    await (leftoversGone ??= removeLeftovers().catch(() => {}))
    await calls.makeDirectory(parts)
    try {
      const result = await fill(part)
      if (isWhole(result)) {
        await calls.makeDirectory(target.slice(0, target.lastIndexOf('/')))
        await calls.rename(part, target)
      }
      return result
    } finally {
      if (await calls.info(part)) await calls.remove(part)
    }
  }

  async function copy(from: string, to: string) {
    const source = await requireFile(from)
    await replace(to, (part) => calls.copy(source, part))
  }

  return {
    documentDirectory,
    cacheDirectory,
    copy,
    async info(uri) {
      const place = locate(uri)
      return place ? calls.info(place) : null
    },
    async list(directory) {
      const place = locate(directory)
      if (!place || (await calls.info(place))?.kind !== 'directory') return []
      return calls.list(place)
    },
    async makeDirectory(directory) {
      if (directory === documentDirectory || directory === cacheDirectory) return
      await calls.makeDirectory(locateOwn(directory))
    },
    async move(from, to) {
      const source = locateOwn(from)
      const target = locateOwn(to)
      if (rootOf(source) !== rootOf(target)) {
        await copy(from, to)
        return calls.remove(source)
      }
      await requireFile(from)
      await calls.makeDirectory(target.slice(0, target.lastIndexOf('/')))
      await calls.rename(source, target)
    },
    async remove(uri) {
      const place = locateOwn(uri)
      if (await calls.info(place)) await calls.remove(place)
    },
    readText: async (uri) => calls.readText(await requireFile(uri)),
    writeText: (uri, text) => replace(uri, (part) => calls.write(part, text)),
    readBytes: async (uri, offset = 0, length = Infinity) =>
      calls.readBytes(await requireFile(uri), offset, length),
    writeBytes: (uri, bytes) =>
      replace(uri, async (part) => {
        await calls.write(part, bytes)
        // On a full disk the phone writes as much as fits and says nothing.
        if ((await calls.info(part))?.size !== bytes.length) throw new Error('FILE_NOT_WHOLE')
      }),
    download(address, to, options = {}) {
      return replace(
        to,
        (part) =>
          withinLimits(options, 300_000, (stop) =>
            calls.download(address, part, options.headers ?? {}, stop),
          ),
        ({ status }) => status === 200,
      )
    },
    async toViewUri(uri) {
      const place = locate(uri)
      return place ? calls.toViewUri(place) : uri
    },
  }
}

import type { ExchangeLimits } from '@/platform/http.types'

export interface FileInfo {
  kind: 'file' | 'directory'
  /** Bytes; 0 for a directory. */
  size: number
  /** Milliseconds since 1970; 0 where the system doesn't tell it of a directory. */
  modifiedMs: number
}

export interface Download {
  status: number
  /** Names in lower case. */
  headers: Record<string, string>
}

/**
 * Files and directories by "file://" URI, in which a name stands percent-encoded; a directory's URI ends
 * in "/". What writes or removes works below the two directories only and fails with "FILE_URI_REFUSED"
 * for any other URI. It makes missing parents, and what it writes appears under its name whole or not at
 * all: where the disk has no room for all of it, writing fails. What needs a file that isn't there fails with
 * "FILE_NOT_FOUND".
 */
export interface Files {
  /** Kept until the app is removed. */
  readonly documentDirectory: string
  /** May be emptied by the system at any time. */
  readonly cacheDirectory: string
  /** Null when nothing is there, or when the URI is none of a local file. */
  info(uri: string): Promise<FileInfo | null>
  /** The names in a directory; none when it does not exist. */
  list(directory: string): Promise<string[]>
  /** Makes the directory with its parents; one that exists is no failure. */
  makeDirectory(directory: string): Promise<void>
  /** Copies a file; replaces the one that stands under the new name. */
  copy(from: string, to: string): Promise<void>
  /** Moves a file; replaces the one that stands under the new name. */
  move(from: string, to: string): Promise<void>
  /** Removes a file, or a directory with all in it; what does not exist is no failure. */
  remove(uri: string): Promise<void>
  readText(uri: string): Promise<string>
  writeText(uri: string, text: string): Promise<void>
  /** The whole file, or the part from an offset; shorter than asked for where the file ends. */
  readBytes(uri: string, offset?: number, length?: number): Promise<Uint8Array>
  writeBytes(uri: string, bytes: Uint8Array): Promise<void>
  /**
   * Saves the answer's body under the URI when the answer's status is 200, else leaves what is there.
   * Fails as `http` does when there is no whole answer. Redirects are followed; to another origin
   * without "Authorization".
   */
  download(
    address: string,
    to: string,
    options?: ExchangeLimits & { headers?: Record<string, string> },
  ): Promise<Download>
  /**
   * An address that an image view can show; in the browser one of this page's life. What is no local
   * file is given back as it is.
   */
  toViewUri(uri: string): Promise<string>
}

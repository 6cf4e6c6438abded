export interface FileInfo {
  kind: 'file' | 'directory'
  /** Bytes; 0 for a directory. */
  size: number
}

export interface Download {
  status: number
  headers: Record<string, string>
}

/** Files and directories by "file://" URI. A directory's URI ends in "/". */
export interface Files {
  /** Kept until the app is removed. */
  readonly documentDirectory: string
  /** May be emptied by the system at any time. */
  readonly cacheDirectory: string
  info(uri: string): Promise<FileInfo | null>
  /** The names in a directory; none when it does not exist. */
  list(directory: string): Promise<string[]>
  /** Makes the directory with its parents; one that exists is no failure. */
  makeDirectory(directory: string): Promise<void>
  /** Replaces what stands under the new name. */
  copy(from: string, to: string): Promise<void>
  move(from: string, to: string): Promise<void>
  /** Removes a file, or a directory with all in it; what does not exist is no failure. */
  remove(uri: string): Promise<void>
  readText(uri: string): Promise<string>
  writeText(uri: string, text: string): Promise<void>
  readBytes(uri: string, offset: number, length: number): Promise<Uint8Array>
  writeBytes(uri: string, bytes: Uint8Array): Promise<void>
  /** Saves the answer's body under the URI, only when the answer's status is 200. Follows no redirect to another origin. */
  download(
    address: string,
    to: string,
    options?: { headers?: Record<string, string>; signal?: AbortSignal },
  ): Promise<Download>
  /** An address that an image view can show. On the phone it is the URI itself. */
  toViewUri(uri: string): Promise<string>
}

export interface Digest {
  /** Lower-case hex SHA-256 of the text in UTF-8 or of the bytes. */
  sha256(content: string | Uint8Array): Promise<string>
  /**
   * The same of a file, computed away from the interface's thread. Fails with "FILE_NOT_FOUND", and with
   * "LOCAL_ASSET_CHANGED_DURING_HASH" when the file was written to meanwhile.
   */
  sha256File(uri: string): Promise<string>
}

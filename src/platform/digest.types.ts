export interface Digest {
  /** Lower-case hex SHA-256 of the text in UTF-8 or of the bytes. */
  sha256(content: string | Uint8Array): Promise<string>
  /** The same of a file, read in pieces. */
  sha256File(uri: string): Promise<string>
}

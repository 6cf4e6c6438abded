/** An image of an older row, found where it lies by now or copied to a place of its own. */
export interface RecoveredImage {
  uri: string
  size: number
  mode: 'linked' | 'copied'
  /** Known for copies only. */
  sha256?: string
}

/** Fails with a code that begins with "LEGACY_IMAGE_". */
export type RecoverImage = (
  uri: string,
  userId: string,
  expectedSha256: string | null,
  expectedSize: number | null,
  decodedVersion: number,
  options: { allowCopy: boolean; copyKey: string | null },
) => Promise<RecoveredImage>

export interface PictureSize {
  width: number
  height: number
}

export interface Picture extends PictureSize {
  /** A local file in the cache directory. */
  uri: string
}

/** Whole pixels, from the top left. */
export interface PixelRect extends PictureSize {
  x: number
  y: number
}

/** Pixels are counted as the picture is seen: upright. What is no picture fails with "PICTURE_UNREADABLE". */
export interface Pictures {
  measure(uri: string): Promise<PictureSize>
  /**
   * A new file with the picture as a JPEG, at a quality from 0 to 1: upright, without the notes that cameras put
   * into their files, and reduced to a width when it is wider. What is transparent turns black on the phone.
   */
  toJpeg(uri: string, options: { quality: number; maxWidth?: number }): Promise<Picture>
  /**
   * A new PNG with the picture, and white in the rectangles that are found for its size: no pixel of them keeps
   * anything of what it showed. A picture too large to paint on is reduced before.
   */
  cover(uri: string, findCovers: (size: PictureSize) => readonly PixelRect[]): Promise<Picture>
  /**
   * A new JPEG of several pictures, each stretched into its own rectangle; reduced, where it would be too large to
   * paint on. Fails when one of them can't be read.
   */
  join(pieces: readonly (PixelRect & { uri: string })[], quality: number): Promise<Picture>
}

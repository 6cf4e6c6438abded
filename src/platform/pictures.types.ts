export interface PictureSize {
  width: number
  height: number
}

export interface Picture extends PictureSize {
  /** A local file in the cache directory. */
  uri: string
}

/** Pixels are counted as the picture is seen: upright. What is no picture fails with "PICTURE_UNREADABLE". */
export interface Pictures {
  measure(uri: string): Promise<PictureSize>
  /**
   * A new file with the picture as a JPEG, at a quality from 0 to 1: upright, without the notes that cameras put
   * into their files, and reduced to a width when it is wider. What is transparent turns black on the phone.
   */
  toJpeg(uri: string, options: { quality: number; maxWidth?: number }): Promise<Picture>
}

import type { PictureSize, PixelRect } from '@/platform/pictures.types'

/** A picture takes 4 bytes a pixel, in one piece: more than the photos of most cameras need could end the app. */
const MOST_PIXELS = 4096 * 3072

/** Whether a phone can show or paint on the picture at its full size. */
export const fitsInMemory = ({ width, height }: PictureSize) => width * height <= MOST_PIXELS

/** The size at which a picture can be painted on. */
export function paintableSize({ width, height }: PictureSize, longestSide = Infinity): PictureSize {
  const scale = Math.min(
    1,
    longestSide / Math.max(width, height),
    Math.sqrt(MOST_PIXELS / (width * height)),
  )
  const shrink = (side: number) => Math.max(1, Math.floor(side * scale))
  return { width: shrink(width), height: shrink(height) }
}

/** The size of a picture that just holds all rectangles. */
export const sizeAround = (pieces: readonly PixelRect[]): PictureSize => ({
  width: Math.max(...pieces.map(({ x, width }) => x + width)),
  height: Math.max(...pieces.map(({ y, height }) => y + height)),
})

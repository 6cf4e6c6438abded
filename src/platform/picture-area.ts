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

/** The rectangles, reduced together where a picture that holds them all would be too large to paint on. */
export function paintablePieces<Piece extends PixelRect>(
  pieces: readonly Piece[],
  longestSide?: number,
): Piece[] {
  const whole = sizeAround(pieces)
  const paintable = paintableSize(whole, longestSide)
  const scale = Math.min(paintable.width / whole.width, paintable.height / whole.height)
  // Edges are reduced, not lengths: so no gap opens between two pieces.
  const reduce = (edge: number) => Math.floor(edge * scale)
  return pieces.map((piece) => {
    const [x, y] = [reduce(piece.x), reduce(piece.y)]
    const width = Math.max(1, reduce(piece.x + piece.width) - x)
    const height = Math.max(1, reduce(piece.y + piece.height) - y)
    return { ...piece, x, y, width, height }
  })
}

import type { PictureSize, PixelRect } from '@/platform/pictures.types'

/** Top to bottom, or left to right. */
export type StitchDirection = 'v' | 'h'

export const MAX_STITCH_FRAGMENTS = 8

/** The longest joined picture, in pixels. */
const STITCH_MAX_TOTAL_LENGTH = 3600

function median(values: readonly number[]): number {
  const sorted = values.filter((value) => value > 0).sort((a, b) => a - b)
  const middle = Math.floor(sorted.length / 2)
  if (sorted.length % 2 === 1) return sorted[middle]!
  return sorted.length === 0 ? 0 : Math.round((sorted[middle - 1]! + sorted[middle]!) / 2)
}

/** The sizes at which pictures of one paper join without a step: all of one width, or of one height. */
export function buildStitchLayouts(
  fragments: readonly PictureSize[],
  direction: StitchDirection,
): PictureSize[] {
  const [across, along] =
    direction === 'h' ? (['height', 'width'] as const) : (['width', 'height'] as const)
  const common = median(fragments.map((fragment) => fragment[across]))
  const lengths = fragments.map((fragment) =>
    Math.round(fragment[along] * (common / fragment[across])),
  )
  const total = lengths.reduce((sum, length) => sum + length, 0)
  const scale = Math.min(1, STITCH_MAX_TOTAL_LENGTH / total)
  const scaled = (length: number) => Math.max(1, Math.round(length * scale))
  return lengths.map((length) => {
    const [width, height] = direction === 'h' ? [length, common] : [common, length]
    return { width: scaled(width), height: scaled(height) }
  })
}

/** Where each of them stands in the joined picture. */
export function placeInRow(sizes: readonly PictureSize[], direction: StitchDirection): PixelRect[] {
  let end = 0
  return sizes.map((size) => {
    const start = end
    end += direction === 'h' ? size.width : size.height
    return { ...size, x: direction === 'h' ? start : 0, y: direction === 'h' ? 0 : start }
  })
}

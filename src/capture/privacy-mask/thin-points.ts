import type { NormalizedPoint } from '@/capture/privacy-mask/privacy-redaction'
import type { PictureSize } from '@/platform/pictures.types'

/**
 * Leaves out points of a line on a picture of this size, while the line stays within a distance of every one of
 * them.
 */
export function thinPoints(
  points: readonly NormalizedPoint[],
  { width, height }: PictureSize,
  distance: number,
): NormalizedPoint[] {
  const places = points.map(({ x, y }) => ({ x: x * width, y: y * height }))
  const kept = new Set([0, points.length - 1])
  const open: [number, number][] = [[0, points.length - 1]]
  for (let piece = open.pop(); piece; piece = open.pop()) {
    const [first, last] = piece
    let farthest = -1
    let farthestDistance = distance
    for (let index = first + 1; index < last; index++) {
      const away = distanceToLine(places[index]!, places[first]!, places[last]!)
      if (away <= farthestDistance) continue
      farthest = index
      farthestDistance = away
    }
    if (farthest < 0) continue
    kept.add(farthest)
    open.push([first, farthest], [farthest, last])
  }
  return points.filter((_, index) => kept.has(index))
}

function distanceToLine(point: NormalizedPoint, from: NormalizedPoint, to: NormalizedPoint) {
  const dx = to.x - from.x
  const dy = to.y - from.y
  const along = ((point.x - from.x) * dx + (point.y - from.y) * dy) / (dx * dx + dy * dy || 1)
  const share = Math.min(1, Math.max(0, along))
  return Math.hypot(point.x - from.x - dx * share, point.y - from.y - dy * share)
}

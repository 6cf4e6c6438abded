import {
  isPrivacyStroke,
  type NormalizedPoint,
  type PrivacyRect,
  type PrivacyRedaction,
  type PrivacyStroke,
  privacyStrokeWidthForFrame,
} from '@/capture/privacy-mask/privacy-redaction'
import { thinPoints } from '@/capture/privacy-mask/thin-points'
import type { PictureSize, PixelRect } from '@/platform/pictures.types'

/** A copy covers this many pixels more on every side than the editor shows. */
const BLEED = 2

/** Pixels of one row, from the first to the one after the last. */
type Span = [start: number, end: number]

/** The whole pixels under the masks, as rectangles that don't overlap. */
export function coveredPixels(masks: readonly PrivacyRedaction[], size: PictureSize): PixelRect[] {
  const rows = Array.from({ length: size.height }, (): Span[] => [])
  for (const mask of masks) {
    if (isPrivacyStroke(mask)) addStroke(rows, mask, size)
    else addBox(rows, mask, size)
  }
  return joinRows(rows.map((spans) => joinSpans(spans, size.width)))
}

/** The steps of a stroke mostly overlap: joined at once, they leave little to sort. */
function addSpan(spans: Span[], start: number, end: number) {
  const last = spans[spans.length - 1]
  if (!last || start > last[1] || end < last[0]) return void spans.push([start, end])
  if (start < last[0]) last[0] = start
  if (end > last[1]) last[1] = end
}

function addBox(rows: Span[][], box: PrivacyRect, { width, height }: PictureSize) {
  const start = Math.floor(box.x * width) - BLEED
  const end = Math.ceil((box.x + box.w) * width) + BLEED
  const top = Math.floor(box.y * height) - BLEED
  const bottom = Math.ceil((box.y + box.h) * height) + BLEED
  for (let row = Math.max(0, top); row < Math.min(height, bottom); row++)
    addSpan(rows[row]!, start, end)
}

function addStroke(rows: Span[][], stroke: PrivacyStroke, size: PictureSize) {
  const radius = privacyStrokeWidthForFrame(stroke, size) / 2 + BLEED
  // Half of the bleed makes up for what a line of fewer points leaves uncovered.
  const line = thinPoints(stroke.points, size, BLEED / 2).map((point) => ({
    x: point.x * size.width,
    y: point.y * size.height,
  }))
  line.forEach((to, index) => {
    const from = line[index - 1] ?? to
    const top = Math.floor(Math.min(from.y, to.y) - radius)
    const bottom = Math.ceil(Math.max(from.y, to.y) + radius)
    for (let row = Math.max(0, top); row < Math.min(size.height, bottom); row++) {
      const start = reach(from, to, radius, row + 0.5, -1)
      const end = reach(from, to, radius, row + 0.5, 1)
      if (start < end) addSpan(rows[row]!, Math.floor(start), Math.ceil(end))
    }
  })
}

/** How far a round brush that goes from one place to the other comes to the left (-1) or right (1) at a height. */
function reach(
  from: NormalizedPoint,
  to: NormalizedPoint,
  radius: number,
  y: number,
  side: -1 | 1,
): number {
  const dx = to.x - from.x
  const dy = to.y - from.y
  // The part of the way after which the brush comes farthest.
  const best = dy
    ? (y - from.y + (side * radius * dx * Math.sign(dy)) / Math.hypot(dx, dy)) / dy
    : Number(dx * side > 0)
  const share = Math.min(1, Math.max(0, best))
  const offset = y - from.y - dy * share
  if (Math.abs(offset) > radius) return -side * Infinity
  return from.x + dx * share + side * Math.sqrt(radius * radius - offset * offset)
}

function joinSpans(spans: Span[], width: number): Span[] {
  const joined: Span[] = []
  for (const [start, end] of spans.sort(([a], [b]) => a - b)) {
    const last = joined.at(-1)
    if (last && start <= last[1]) last[1] = Math.max(last[1], Math.min(width, end))
    else if (start < width && end > 0) joined.push([Math.max(0, start), Math.min(width, end)])
  }
  return joined
}

/** Equal spans of rows that follow each other make one rectangle. */
function joinRows(rows: readonly Span[][]): PixelRect[] {
  const rectangles: PixelRect[] = []
  let above = new Map<string, PixelRect>()
  rows.forEach((spans, y) => {
    const current = new Map<string, PixelRect>()
    for (const [x, end] of spans) {
      const key = `${x} ${end}`
      const rectangle = above.get(key) ?? { x, y, width: end - x, height: 0 }
      if (rectangle.height === 0) rectangles.push(rectangle)
      rectangle.height += 1
      current.set(key, rectangle)
    }
    above = current
  })
  return rectangles
}

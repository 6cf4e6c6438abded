import { expect, test } from 'vitest'
import { coveredPixels } from '@/capture/privacy-mask/mask-pixels'
import {
  createPrivacyStroke,
  type PrivacyRedaction,
} from '@/capture/privacy-mask/privacy-redaction'
import type { PictureSize } from '@/platform/pictures.types'

const stroke = (width: number, ...points: [number, number][]) =>
  createPrivacyStroke(
    'stroke',
    points.map(([x, y]) => ({ x, y })),
    width,
  )

function paint(masks: PrivacyRedaction[], size: PictureSize) {
  const painted = new Uint8Array(size.width * size.height)
  for (const { x, y, width, height } of coveredPixels(masks, size)) {
    expect(Math.min(x, y, size.width - x - width, size.height - y - height)).toBeGreaterThan(-1)
    for (let row = y; row < y + height; row++)
      for (let column = x; column < x + width; column++) painted[row * size.width + column]! += 1
  }
  return painted
}

test('a box is covered in whole pixels, and two more on every side of the picture', () => {
  const box = { id: 'box', x: 0.25, y: 0.5, w: 0.5, h: 0.25 }
  expect(coveredPixels([box], { width: 1000, height: 800 })).toEqual([
    { x: 248, y: 398, width: 504, height: 204 },
  ])
  const corner = { id: 'corner', x: 0, y: 0, w: 0.1, h: 0.1 }
  expect(coveredPixels([corner], { width: 1001, height: 1001 })).toEqual([
    { x: 0, y: 0, width: 103, height: 103 },
  ])
})

test('a dot and a line are covered with the width of the brush and the bleed', () => {
  const size = { width: 3000, height: 4000 }
  const measure = (masks: PrivacyRedaction[]) => {
    const rectangles = coveredPixels(masks, size)
    const left = Math.min(...rectangles.map(({ x }) => x))
    const right = Math.max(...rectangles.map(({ x, width }) => x + width))
    const top = Math.min(...rectangles.map(({ y }) => y))
    const bottom = Math.max(...rectangles.map(({ y, height }) => y + height))
    return [left, right, top, bottom]
  }
  expect(measure([stroke(0.05, [0.5, 0.5])])).toEqual([1423, 1577, 1923, 2077])
  expect(measure([stroke(0.05, [0.5, 0.25], [0.5, 0.5])])).toEqual([1423, 1577, 923, 2077])
})

test('every pixel that the person saw covered is covered once, and none far from it', () => {
  const size = { width: 180, height: 120 }
  // A hasty scribble that crosses itself and runs along the edge.
  const points = Array.from({ length: 160 }, (_, step): [number, number] => [
    0.5 + 0.5 * Math.cos(step / 5) * Math.cos(step / 60),
    0.5 + 0.5 * Math.sin(step / 4),
  ])
  const scribble = stroke(0.1, ...points)
  const painted = paint([scribble, stroke(0.1, [0.1, 0.1], [0.9, 0.12])], size)
  const radius = 0.05 * size.height
  const misses: string[] = []
  for (let y = 0; y < size.height; y++)
    for (let x = 0; x < size.width; x++) {
      const away = Math.min(
        ...points.map((point, index) =>
          distanceToStep(x + 0.5, y + 0.5, points[index - 1] ?? point, point, size),
        ),
        distanceToStep(x + 0.5, y + 0.5, [0.1, 0.1], [0.9, 0.12], size),
      )
      const times = painted[y * size.width + x]!
      const isRight =
        away <= radius + 0.7 ? times === 1 : away > radius + 4 ? times === 0 : times < 2
      if (!isRight) misses.push(`${x},${y}: ${times} at ${away}`)
    }
  expect(misses).toEqual([])
})

function distanceToStep(
  x: number,
  y: number,
  from: [number, number],
  to: [number, number],
  { width, height }: PictureSize,
) {
  const [ax, ay] = [from[0] * width, from[1] * height]
  const [dx, dy] = [to[0] * width - ax, to[1] * height - ay]
  const share = ((x - ax) * dx + (y - ay) * dy) / (dx * dx + dy * dy || 1)
  const along = Math.min(1, Math.max(0, share))
  return Math.hypot(x - ax - dx * along, y - ay - dy * along)
}

import { expect, test } from 'vitest'
import { AT_FIRST, frameIn, keepInView, layOutPhoto, zoomAt } from '@/reports/photos/photo-zoom'

const frame = frameIn({ width: 400, height: 800 })
const tall = 1000 / 4000
const wide = 4000 / 3000

test('a photo is laid out at full width: a tall one as a column, a wide one in the frame', () => {
  expect([tall, wide, 0.56].map((ratio) => layOutPhoto(frame, ratio).height)).toEqual([
    1600, 656, 714,
  ])
  for (const ratio of [tall, wide]) expect(keepInView(AT_FIRST, frame, ratio)).toEqual(AT_FIRST)
})

test('what lies under the fingers stays there, from 1 to 4 times', () => {
  const point = { x: 100, y: 300 }
  const once = zoomAt({ x: -20, y: -500, scale: 2 }, 1.5, point)
  expect(once).toEqual({ x: -80, y: -900, scale: 3 })
  expect(zoomAt(once, 9, point).scale).toBe(4)
  expect(zoomAt(once, 0.1, point)).toMatchObject({ scale: 1 })
})

test.each([
  ['beyond the top of a column', { x: 9, y: 50, scale: 1 }, tall, { x: 0, y: 0 }],
  ['beyond its end', { x: 0, y: -5000, scale: 1 }, tall, { x: 0, y: 656 - 1600 }],
  // Laid out in a box of 400 by 656, the picture itself is 300 high and begins at 178.
  ['wide and low', { x: -10, y: -700, scale: 2 }, wide, { x: -10, y: 656 / 2 - 656 }],
  ['above the picture', { x: 0, y: 0, scale: 4 }, wide, { x: 0, y: -178 * 4 }],
  ['below it', { x: -2000, y: -5000, scale: 4 }, wide, { x: -1200, y: 656 - (178 + 300) * 4 }],
])('a photo %s comes back into view', (_, place, ratio, at) => {
  expect(keepInView(place, frame, ratio)).toEqual({ ...at, scale: place.scale })
})

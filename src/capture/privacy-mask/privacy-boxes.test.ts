import { expect, test } from 'vitest'
import {
  createPrivacyRedaction,
  hitTestPrivacyCorner,
  hitTestPrivacyRedaction,
  movePrivacyRedaction,
  resizePrivacyRedaction,
} from '@/capture/privacy-mask/privacy-boxes'

const imageFrame = { x: 0, y: 0, width: 300, height: 400 }
const box = { id: 'box', x: 0.25, y: 0.25, w: 0.5, h: 0.25 }

test.each([
  ['a hair’s breadth draws none', [0.5, 0.5], [0.505, 0.5], undefined, null],
  [
    'a long drag draws what it spans',
    [0.75, 0.5],
    [0.25, 0.25],
    undefined,
    [0.25, 0.25, 0.5, 0.25],
  ],
  [
    'a short one grows the way it went',
    [0.5, 0.5],
    [0.48, 0.52],
    undefined,
    [0.353, 0.5, 0.147, 0.11],
  ],
  ['and back from the edge', [0.95, 0.5], [0.97, 0.9], undefined, [0.853, 0.5, 0.147, 0.4]],
  ['zoomed in, smaller boxes are possible', [0.5, 0.5], [0.52, 0.5], 2, [0.5, 0.5, 0.073, 0.055]],
] as const)('%s', (_, [startX, startY], [endX, endY], scale, expected) => {
  const start = { x: startX, y: startY }
  const drawn = createPrivacyRedaction('box', start, { x: endX, y: endY }, { imageFrame, scale })
  const rounded =
    drawn && [drawn.x, drawn.y, drawn.w, drawn.h].map((side) => Number(side.toFixed(3)))
  expect(rounded).toEqual(expected)
})

test('a finger finds the topmost box, and the nearest of its corners', () => {
  const above = { ...box, id: 'above', x: 0.5 }
  expect(hitTestPrivacyRedaction([box, above], { x: 0.6, y: 0.3 })).toBe(above)
  expect(hitTestPrivacyRedaction([box, above], { x: 0.3, y: 0.3 })).toBe(box)
  expect(hitTestPrivacyRedaction([box], { x: 0.2, y: 0.3 })).toBeNull()
  expect(hitTestPrivacyRedaction([box], { x: 0.2, y: 0.3 }, 0.1)).toBe(box)

  expect(hitTestPrivacyCorner(box, { x: 0.74, y: 0.26 }, 0.1, 0.1)).toBe('topRight')
  expect(hitTestPrivacyCorner(box, { x: 0.5, y: 0.375 }, 1, 1)).toBe('topLeft')
  expect(hitTestPrivacyCorner(box, { x: 0.5, y: 0.375 }, 0.1, 0.1)).toBeNull()
})

test('a box is moved and resized within the picture', () => {
  expect(movePrivacyRedaction(box, { x: 0.5, y: -0.125 })).toEqual({ ...box, x: 0.5, y: 0.125 })
  const resize = (corner: 'topLeft' | 'bottomRight', x: number, y: number) =>
    resizePrivacyRedaction(box, corner, { x, y }, 0.125, 0.125)
  expect(resize('topLeft', 0, 0.5)).toEqual({ ...box, x: 0, y: 0.375, w: 0.75, h: 0.125 })
  expect(resize('bottomRight', 2, 0)).toEqual({ ...box, w: 0.75, h: 0.125 })
})

import { expect, test } from 'vitest'
import {
  calculateContainedImageFrame,
  clampZoomTranslation,
  createPrivacyStroke,
  privacyStrokeToSvgPath,
  stagePointToNormalizedImage,
} from '@/capture/privacy-mask/privacy-redaction'

const stage = { width: 360, height: 500 }
const frame = { x: 0, y: 10, width: 360, height: 480 }
const atRest = { scale: 1, x: 0, y: 0 }

test.each([
  [{ width: 3000, height: 4000 }, frame],
  [
    { width: 300, height: 200 },
    { x: 0, y: 130, width: 360, height: 240 },
  ],
  [
    { width: 0, height: 0 },
    { x: 0, y: 0, width: 0, height: 0 },
  ],
])('a picture of %j stands whole in the middle of the stage', (picture, expected) => {
  expect(calculateContainedImageFrame(stage, picture)).toEqual(expected)
})

test.each([
  ['the middle', { x: 180, y: 250 }, atRest, false, { x: 0.5, y: 0.5 }],
  ['a moved picture', { x: 180, y: 250 }, { scale: 2, x: 50, y: 0 }, false, { x: 0.4306, y: 0.5 }],
  ['above the picture', { x: 5, y: 5 }, atRest, false, null],
  ['its nearest edge', { x: 5, y: 5 }, atRest, true, { x: 0.0139, y: 0 }],
])('a finger touches %s', (_, point, viewport, clampOutside, expected) => {
  const place = stagePointToNormalizedImage(point, frame, viewport, clampOutside)
  const round = (value: number) => Number(value.toFixed(4))
  expect(place && { x: round(place.x), y: round(place.y) }).toEqual(expected)
})

test('a zoomed picture never leaves its frame', () => {
  const far = { x: 500, y: -600 }
  expect(clampZoomTranslation(far, frame, 3)).toEqual({ x: 360, y: -480 })
  const { x, y } = clampZoomTranslation(far, frame, 1)
  expect([Math.abs(x), Math.abs(y)]).toEqual([0, 0])
})

test('a single point is drawn as a dot', () => {
  const dot = createPrivacyStroke('dot', [{ x: 0.5, y: 0.5 }], 0.1)
  expect(privacyStrokeToSvgPath(dot, { width: 200, height: 100 })).toBe('M 100 50 L 100 50')
})

import { expect, test } from 'vitest'
import { getOcrResizeWidth } from '@/capture/sending/ocr-image'

test.each([
  [3000, 4000, 1536],
  [4000, 3000, 2048],
  [3000, 3000, 2048],
  [1080, 6000, 737],
  [1000, 1500, null],
  [1200, 1600, null],
  [2049, 1000, null],
  [0, 1000, null],
  [Number.NaN, 1000, null],
])('a picture of %i × %i is sent with a width of %s', (width, height, sent) => {
  expect(getOcrResizeWidth(width, height)).toBe(sent)
})

import { expect, test } from 'vitest'
import { staggerDelay } from '@/ui/rise-in-view'

test.each([
  [-3, 0],
  [0, 0],
  [4, 220],
  [9, 495],
  [50, 495],
])('item %i of a list comes in after %i ms', (index, delayMs) => {
  expect(staggerDelay(index)).toBe(delayMs)
})

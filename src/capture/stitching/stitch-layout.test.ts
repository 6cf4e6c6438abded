import { expect, test } from 'vitest'
import {
  buildStitchLayouts,
  placeInRow,
  type StitchDirection,
} from '@/capture/stitching/stitch-layout'

const size = (text: string) => {
  const [width, height] = text.split('x').map(Number)
  return { width: width!, height: height! }
}

test.each<[fragments: string, direction: StitchDirection, sizes: string]>([
  ['1080x2400 1080x2400 1080x2400', 'v', '540x1200 540x1200 540x1200'],
  ['1000x2000 1200x2400', 'h', '1100x2200 1100x2200'],
  ['1170x2532 1080x2400', 'v', '821x1776 821x1824'],
  [Array(8).fill('1080x2400').join(' '), 'v', Array(8).fill('203x450').join(' ')],
  ['1080x1000 1080x1000 1080x1000', 'v', '1080x1000 1080x1000 1080x1000'],
])('%s joined %s stand at %s', (fragments, direction, sizes) => {
  const layouts = buildStitchLayouts(fragments.split(' ').map(size), direction)
  expect(layouts).toEqual(sizes.split(' ').map(size))
})

test('they stand one after another, without a gap', () => {
  const sizes = ['100x200', '100x50'].map(size)
  expect(placeInRow(sizes, 'v').map(({ x, y }) => [x, y])).toEqual([
    [0, 0],
    [0, 200],
  ])
  expect(placeInRow(sizes, 'h').map(({ x, y }) => [x, y])).toEqual([
    [0, 0],
    [100, 0],
  ])
})

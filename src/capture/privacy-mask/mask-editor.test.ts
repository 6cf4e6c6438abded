import { beforeEach, expect, test } from 'vitest'
import { createMaskEditor, type MaskEditor } from '@/capture/privacy-mask/mask-editor'
import { coveredPixels } from '@/capture/privacy-mask/mask-pixels'
import { createPrivacyStroke, type PrivacyStroke } from '@/capture/privacy-mask/privacy-redaction'

const stage = { width: 400, height: 400 }
let editor: MaskEditor

beforeEach(() => {
  editor = createMaskEditor([])
  editor.layOut(stage, { width: 4000, height: 4000 })
})

function paint(places: [number, number][]) {
  const [first, ...others] = places.map(([x, y]) => ({ x, y }))
  editor.startStroke(first!)
  for (const place of others)
    editor.continueStroke(place, Math.hypot(place.x - first!.x, place.y - first!.y))
}

function stroke(...places: [number, number][]) {
  paint(places)
  editor.endStroke(true)
}

const painted = () => editor.getState().masks as readonly PrivacyStroke[]

test('strokes are kept in their order, and undone from the last', () => {
  stroke([10, 10], [50, 10])
  stroke([10, 50], [50, 50])
  expect(painted().map(({ points }) => points.length)).toEqual([2, 2])
  expect(painted()[1]!.points[1]).toEqual({ x: 0.125, y: 0.125 })
  editor.commitMasks([])
  editor.undo()
  editor.undo()
  expect(painted()).toHaveLength(1)
})

test('only the last fifty changes can be undone', () => {
  for (let y = 0; y < 60; y++) stroke([0, y], [50, y])
  for (let times = 0; times < 60; times++) editor.undo()
  expect(painted()).toHaveLength(10)
})

test.each([
  [
    'one that never got far',
    [
      [10, 10],
      [15, 10],
      [10, 10],
    ],
    true,
  ],
  [
    'one that a second finger broke off',
    [
      [10, 10],
      [90, 10],
    ],
    false,
  ],
] as [string, [number, number][], boolean][])('%s leaves nothing', (_, places, isWanted) => {
  paint(places)
  editor.endStroke(isWanted)
  expect([painted(), editor.getState().activeStroke]).toEqual([[], null])
})

test('a stroke begins on the picture, and runs on along its edge', () => {
  editor.layOut({ width: 400, height: 600 }, { width: 4000, height: 4000 })
  stroke([200, 50], [200, 300])
  expect(painted()).toEqual([])
  stroke([200, 300], [200, 50])
  expect(painted()[0]!.points.at(-1)).toEqual({ x: 0.5, y: 0 })
})

test('the beginning of a very long stroke stays covered', () => {
  const scribble = Array.from({ length: 4000 }, (_, step): [number, number] => [
    200 + 190 * Math.cos(step / 27),
    30 + step / 12,
  ])
  paint(scribble)
  const size = { width: 400, height: 400 }
  const covered = coveredPixels([editor.getState().activeStroke!], size)
  const isCovered = ([x, y]: [number, number]) =>
    covered.some(
      (area) => x >= area.x && x < area.x + area.width && y >= area.y && y < area.y + area.height,
    )
  expect(scribble.filter((place) => !isCovered(place))).toEqual([])
})

test('every brush paints on a picture however narrow, and a zoomed one gets finer strokes', () => {
  stroke([10, 10], [50, 10])
  editor.zoomAt({ x: 0, y: 0 }, 2)
  stroke([10, 10], [50, 10])
  expect(painted()[0]!.width).toBeCloseTo(0.045)
  expect(painted()[1]!.width).toBeCloseTo(0.0225)

  editor.layOut(stage, { width: 300, height: 9000 })
  editor.chooseBrush(46)
  paint([
    [200, 10],
    [200, 50],
  ])
  expect(editor.getState().activeStroke!.width).toBe(0.24)
})

test('96 masks are the most, and none of them goes for another', () => {
  const masks = Array.from({ length: 96 }, (_, index) =>
    createPrivacyStroke(`${index}`, [{ x: 0.5, y: index / 96 }], 0.1),
  )
  editor = createMaskEditor(masks)
  editor.layOut(stage, stage)
  stroke([10, 10], [50, 10])
  expect(editor.getState()).toMatchObject({ masks, limitReached: true, hasPainted: true })
  editor.commitMasks([])
  expect(editor.getState().limitReached).toBe(false)
})

test('a pinch keeps the spot under the fingers, within 1 and 5 times', () => {
  const spot = { x: 100, y: 300 }
  const seenAt = () => {
    const { x, y, scale } = editor.getState().viewport
    return { x: 200 + x + scale * (spot.x - 200), y: 200 + y + scale * (spot.y - 200) }
  }
  editor.startPinch(spot)
  editor.movePinch(2, { x: 120, y: 280 })
  expect(seenAt()).toEqual({ x: 120, y: 280 })
  editor.pan(40, 40)
  expect(seenAt()).toEqual({ x: 120, y: 280 })
  editor.movePinch(9, spot)
  editor.endPinch()
  expect(editor.getState()).toMatchObject({ viewport: { scale: 5 }, zoomPercent: 500 })
  expect(seenAt()).toEqual(spot)
  editor.pan(10, 0)
  expect(seenAt()).toEqual({ x: 110, y: 300 })
  editor.zoomAt(spot, 0.1)
  expect(editor.getState()).toMatchObject({ viewport: { scale: 1 }, zoomPercent: 100 })
})

test('turning the phone keeps what is being painted, and ends the zoom', () => {
  editor.zoomAt({ x: 200, y: 200 }, 3)
  paint([
    [10, 10],
    [50, 10],
  ])
  editor.layOut({ width: 800, height: 300 }, { width: 4000, height: 4000 })
  expect(painted()).toHaveLength(1)
  expect(editor.getState()).toMatchObject({
    frame: { x: 250, y: 0, width: 300, height: 300 },
    viewport: { scale: 1 },
    zoomPercent: 100,
  })
})

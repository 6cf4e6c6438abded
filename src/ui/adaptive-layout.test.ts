import { expect, test } from 'vitest'
import {
  getAdaptiveLayout,
  getContainerLayout,
  getIpadWorkspaceLayout,
  type LayoutPurpose,
} from '@/ui/adaptive-layout'

const all: LayoutPurpose[] = ['overview', 'reading', 'form']

test.each([
  // width, purposes, padding, content, columns, card, action
  [0, all, 20, 0, 1, 0, 0],
  [250, ['overview'], 20, 250, 1, 210, 210],
  [311, all, 20, 311, 1, 220, 271],
  [312, all, 20, 312, 2, 130, 272],
  [390, all, 20, 390, 2, 169, 350],
  [699, ['overview'], 20, 699, 2, 220, 520],
  [700, ['overview'], 28, 660, 3, 193, 520],
  [800, ['overview', 'reading'], 28, 660, 3, 193, 520],
  [800, ['form'], 28, 576, 2, 220, 520],
  [899, ['overview'], 28, 660, 3, 193, 520],
  [900, ['overview'], 28, 900, 4, 202, 520],
  [1200, ['overview'], 28, 1120, 4, 220, 520],
  [1200, ['reading'], 28, 720, 3, 213, 520],
] as const)('a window of %i for %j', (width, purposes, ...measures) => {
  for (const purpose of purposes) {
    const layout = getAdaptiveLayout({ width, purpose })
    expect([
      layout.contentPadding,
      layout.contentWidth,
      layout.gridColumns,
      layout.gridCardWidth,
      layout.bottomActionMaxWidth,
    ]).toEqual(measures)
  }
})

test.each([
  // width, font scale, columns, choices, card, focused card, inline
  [0, 1, 1, 1, 0, 0, false],
  [599, 1, 1, 4, 599, 520, false],
  [655, 1, 1, 4, 655, 520, true],
  [656, 1, 2, 4, 320, 520, true],
  [656, 0.9, 2, 4, 320, 520, true],
  [656, 1.5, 1, 4, 656, 656, false],
  [350, 1, 1, 4, 350, 350, false],
  [350, 2, 1, 2, 350, 350, false],
])('a container of %i at font scale %f', (width, fontScale, ...measures) => {
  expect(Object.values(getContainerLayout(width, fontScale))).toEqual(measures)
})

test('the two-pane workspace', () => {
  const window = { width: 1366, fontScale: 1, isPad: true }
  expect(getIpadWorkspaceLayout(window)).toMatchObject({
    enabled: true,
    width: 1280,
    previewWidth: 880,
    medicationWidth: 720,
    recordWidth: 480,
  })
  for (const change of [{ fontScale: 1.3 }, { width: 999 }, { isPad: false }]) {
    expect(getIpadWorkspaceLayout({ ...window, ...change }).enabled).toBe(false)
  }
  expect(getIpadWorkspaceLayout({ ...window, width: 0 })).toMatchObject({
    previewWidth: 0,
    medicationWidth: 0,
    recordWidth: 0,
  })
})

test('an unchanged size gives the very same layout, also among many others', () => {
  const window = getAdaptiveLayout({ width: 390 })
  const cards = [100, 150, 200].map((width) => getContainerLayout(width))
  expect(getAdaptiveLayout({ width: 390, purpose: 'overview' })).toBe(window)
  expect(getContainerLayout(150)).toBe(cards[1])
  for (let width = 0; width < 100; width++) getAdaptiveLayout({ width })
  expect(getAdaptiveLayout({ width: 390 })).toEqual(window)
})

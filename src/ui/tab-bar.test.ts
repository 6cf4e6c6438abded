import { expect, test } from 'vitest'
import { getTabBarMetrics, getTabSceneTopPadding, shouldUseIpadTopTabBar } from '@/ui/tab-bar'

test('tabs and screens keep clear of the system, also where it tells no inset', () => {
  expect([0, 34, NaN].map((inset) => getTabBarMetrics(inset))).toEqual([
    { height: 60, paddingTop: 7, paddingBottom: 10 },
    { height: 94, paddingTop: 7, paddingBottom: 34 },
    { height: 60, paddingTop: 7, paddingBottom: 10 },
  ])
  expect([24, NaN, -5].map((inset) => getTabSceneTopPadding(inset, 16))).toEqual([40, 16, 16])
})

test.each([
  ['ios', 700, true],
  ['ios', 699, false],
  ['ios', NaN, false],
  ['android', 1400, false],
])('tabs stand on top on %s at a width of %i: %s', (platform, width, isOnTop) => {
  expect(shouldUseIpadTopTabBar(width, platform, true)).toBe(isOnTop)
})

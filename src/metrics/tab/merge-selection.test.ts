import { expect, test } from 'vitest'
import {
  canContinueInlineMerge,
  orderInlineMergeSelection,
  toggleInlineMergeSelection,
} from '@/metrics/tab/merge-selection'

const trend = (canonicalName: string, count: number, isCustom = false, mergeProtected = false) => ({
  canonicalName,
  count,
  isCustom,
  mergeProtected,
})
const items = [
  trend('own', 40, true),
  trend('short', 12),
  trend('long', 30),
  trend('as long', 30),
  trend('protected', 5, false, true),
]

test('two trends at most are chosen, in the order of the choice', () => {
  const choose = (...names: string[]) => names.reduce(toggleInlineMergeSelection, [] as string[])
  expect(choose('a', 'b', 'c')).toEqual(['a', 'b'])
  expect(choose('a', 'b', 'a', 'c')).toEqual(['b', 'c'])
})

test.each([
  [['own', 'short'], true, ['short', 'own']],
  [['short', 'long'], true, ['long', 'short']],
  [['as long', 'long'], true, ['as long', 'long']],
  [['long', 'protected'], false, ['long', 'protected']],
  [['long'], false, ['long']],
])('of %j the first to stay', (selected, canContinue, order) => {
  expect(canContinueInlineMerge(selected, items)).toBe(canContinue)
  expect(orderInlineMergeSelection(selected, items)).toEqual(order)
})

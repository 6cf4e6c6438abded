import { expect, test } from 'vitest'
import { consumeDirty, markDirty } from '@/store/view-dirty-flags'

test('a tab hears once that its data changed, however often it did', () => {
  markDirty('metrics')
  markDirty('metrics')
  expect([consumeDirty('timeline'), consumeDirty('metrics'), consumeDirty('metrics')]).toEqual([
    false,
    true,
    false,
  ])
})

import { expect, test } from 'vitest'
import { mergeNotes } from '@/check-in/merge-notes'

test.each([
  ['only here', '早', '早', '早上', '早上'],
  ['only there', '早', '早上', '早', '早上'],
  ['in two places at first', null, '早上疼', '晚上好了', '早上疼\n晚上好了'],
  ['here while the other one was added', '晚上', '早上疼\n晚上', '晚上好了', '早上疼\n晚上好了'],
  ['alike', '早', '早上', '早上', '早上'],
  ['there, and cleared here', '早', '早上疼', null, '早上疼'],
  ['only here, and cleared', '早', '早', null, null],
])('a note changed %s', (_, base, current, edited, merged) => {
  expect(mergeNotes(base, current, edited)).toBe(merged)
})

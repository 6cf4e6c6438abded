import { expect, test } from 'vitest'
import { dayOfPaper } from '@/reports/papers/typed-day'
import { fmtDateZh } from '@/timeline/day-texts'

const CAME_IN = '2024-06-20T12:00:00.000Z'

test.each([
  ['2024-05-01', '2024-05-01', '2024年5月1日'],
  [' 2024-05-01 上午', '2024-05-01', '2024年5月1日'],
  ['2024年5月1日', '2024-05-01', '2024年5月1日'],
  ['2024/5/1 08:30', '2024-05-01', '2024年5月1日'],
  ['2024-02-30', '2024-06-20', '2024-02-30'],
  ['去年春天', '2024-06-20', '去年春天'],
])('a paper dated "%s" stands on %s and reads %s', (typed, day, title) => {
  expect(dayOfPaper(typed, CAME_IN)).toBe(day)
  expect(fmtDateZh(typed)).toBe(title)
})

test('a paper without a date stands on the day on which it came in', () => {
  expect(dayOfPaper(null, CAME_IN)).toBe('2024-06-20')
  expect(dayOfPaper('  ', CAME_IN)).toBe('2024-06-20')
})

import { expect, test } from 'vitest'
import {
  countDays,
  countDaysBefore,
  monthBeside,
  readCalendarDay,
  writeCalendarDay,
} from '@/store/calendar-month'

test.each([
  ['2026-03-05', '2026-03-05'],
  ['2024-02-30', '2024-03-01'],
  ['2024-13-01', '2025-01-01'],
  ['', null],
  ['2024-00-10', null],
  ['2024-05', null],
  ['soon', null],
])('"%s" is the day %s', (text, day) => {
  const read = readCalendarDay(text)
  expect(read && writeCalendarDay(read)).toBe(day)
})

test.each([
  [2024, 1, 29, 3],
  [2025, 1, 28, 5],
  [2000, 1, 29, 1],
  [1900, 1, 28, 3],
  [2026, 5, 30, 0],
  [2026, 10, 30, 6],
])('month %i-%i has %i days and begins on weekday %i', (year, month, days, before) => {
  expect([countDays({ year, month }), countDaysBefore({ year, month })]).toEqual([days, before])
})

test('months lead on into the years beside', () => {
  expect(monthBeside({ year: 2025, month: 11 }, 1)).toMatchObject({ year: 2026, month: 0 })
  expect(monthBeside({ year: 1970, month: 0 }, -1)).toMatchObject({ year: 1969, month: 11 })
})

import { expect, test } from 'vitest'
import type { MedicationSchedule } from '@/medications/medication'
import { dailyPlan } from '@/medications/plan.fixture'
import {
  activeDoseIndicesForDate,
  daysToNextDose,
  freqSummary,
  isMedActiveOnDate,
} from '@/medications/schedule'
import { addDays } from '@/store/calendar-days'

const cases: [string, Partial<MedicationSchedule>, string, string][] = [
  ['every day', {}, '每天', '1111111111'],
  ['some weekdays', { freqMode: 'weekly' }, '每周一·三·五', '1001010100'],
  ['no weekday', { freqMode: 'weekly', weekdays: [] }, '每周—', '0000000000'],
  ['all weekdays', { freqMode: 'weekly', weekdays: [6, 5, 4, 3, 2, 1, 0] }, '每天', '1111111111'],
  ['every third day', { freqMode: 'interval', intervalDays: 3 }, '每 3 天', '1001001001'],
  ['an interval without its number', { freqMode: 'interval' }, '每 2 天', '1010101010'],
  [
    'days on and off',
    { freqMode: 'cycle', cycleOn: 2, cycleOff: 1 },
    '服 2 天 · 停 1 天',
    '1101101101',
  ],
  ['until the third day', { endDate: '2024-03-03' }, '每天', '1110000000'],
  ['an end before the start', { endDate: '2024-02-03' }, '每天', '0000000000'],
]
test.each(cases)('%s', (_, change, summary, due) => {
  const plan = { ...dailyPlan, ...change }
  expect(freqSummary(plan)).toBe(summary)
  const days = Array.from(due, (_day, index) => addDays(plan.startDate, index))
  expect(days.map((date) => Number(isMedActiveOnDate(plan, date))).join('')).toBe(due)
  expect(isMedActiveOnDate(plan, '2024-02-24')).toBe(false)
  const [first, second] = [due.indexOf('1'), due.indexOf('1', 1)]
  expect(daysToNextDose(plan, plan.startDate)).toBe(second < 0 ? null : second)
  expect(daysToNextDose(plan, addDays(plan.startDate, -500))).toBe(first < 0 ? null : 500 + first)
})

test('the doses of a date are those of its weekday', () => {
  const rest = Array(6).fill([1, 1])
  const plan = { ...dailyPlan, dayDoses: [[0, 2], ...rest] }
  const [monday, tuesday] = ['2024-03-04', '2024-03-05']
  expect(activeDoseIndicesForDate(plan, monday)).toEqual([1])
  expect(activeDoseIndicesForDate(plan, tuesday)).toEqual([0, 1])
})

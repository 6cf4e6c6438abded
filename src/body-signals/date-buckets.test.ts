import { expect, test } from 'vitest'
import {
  monthlyMultiCounts,
  monthlyRecordedAverages,
  numericValuesByDate,
  rollingMonthBuckets,
  trailingBodySignalDates,
} from '@/body-signals/date-buckets'
import type { BodySignalEntry, BodySignalEntryValue } from '@/body-signals/signal-entries'

const entry = (date: string, value: BodySignalEntryValue) => ({ date, value }) as BodySignalEntry

test('windows of days and months hold each day once, also across a leap day and a clock change', () => {
  const days = trailingBodySignalDates('2026-03-03', 14)
  expect([days[0], days.length, new Set(days).size]).toEqual(['2026-02-18', 14, 14])
  expect(new Set(trailingBodySignalDates('2026-04-10', 30)).size).toBe(30)

  const months = rollingMonthBuckets('2025-01-31')
  expect([months[0], months[11]]).toEqual([
    { key: '2024-02', label: '2', start: '2024-02-01', end: '2024-02-29' },
    { key: '2025-01', label: '1', start: '2025-01-01', end: '2025-01-31' },
  ])
})

test('zero counts as recorded, and a month without a record has no average', () => {
  const months = rollingMonthBuckets('2026-03-10', 2)
  const entries = [
    entry('2026-03-01', { kind: 'numeric', values: { salt: 0 } }),
    entry('2026-03-02', { kind: 'numeric', values: { salt: 6, oil: 1 } }),
    entry('2026-03-31', { kind: 'multi', values: ['salt'] }),
  ]
  expect(monthlyRecordedAverages(entries, 'salt', months)).toEqual([null, 3])
  expect(monthlyMultiCounts(entries, 'salt', months)).toEqual([0, 1])
  expect([...numericValuesByDate(entries, 'salt')]).toEqual([
    ['2026-03-01', 0],
    ['2026-03-02', 6],
  ])
})

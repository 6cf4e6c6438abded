import type { BodySignalEntry } from '@/body-signals/signal-entries'
import { addDays } from '@/store/calendar-days'
import {
  type CalendarMonth,
  countDays,
  monthBeside,
  readCalendarDay,
  writeCalendarDay,
} from '@/store/calendar-month'

/** One calendar month of the rolling year. */
export interface MonthBucket {
  /** Like "2026-03". */
  key: string
  /** "1" to "12". */
  label: string
  start: string
  end: string
}

type Entries = readonly BodySignalEntry[]

/** The days that end with today, the earliest first. */
export function trailingBodySignalDates(today: string, length: number): string[] {
  return Array.from({ length }, (_, i) => addDays(today, i - length + 1))
}

export function rollingMonthBuckets(today: string, length = 12): MonthBucket[] {
  const months = [readCalendarDay(today)! as CalendarMonth]
  while (months.length < length) months.unshift(monthBeside(months[0]!, -1))
  return months.map((month) => {
    const start = writeCalendarDay({ ...month, day: 1 })
    const end = writeCalendarDay({ ...month, day: countDays(month) })
    return { key: start.slice(0, 7), label: String(month.month + 1), start, end }
  })
}

export function entriesForSignal(entries: Entries, signalId: string): BodySignalEntry[] {
  return entries
    .filter((entry) => entry.signalId === signalId)
    .sort((a, b) => (a.date < b.date ? -1 : a.date > b.date ? 1 : 0))
}

/** Whether the field applied, on the days that say something of it. */
export function multiPresenceByDate(entries: Entries, fieldKey: string): Map<string, boolean> {
  return new Map(
    entries.flatMap(({ date, value }) =>
      value.kind === 'multi' ? [[date, value.values.includes(fieldKey)]] : [],
    ),
  )
}

export function monthlyMultiCounts(
  entries: Entries,
  fieldKey: string,
  buckets: readonly MonthBucket[],
): number[] {
  const days = entries.flatMap(({ date, value }) =>
    value.kind === 'multi' && value.values.includes(fieldKey) ? [date] : [],
  )
  return buckets.map(({ start, end }) => days.filter((day) => day >= start && day <= end).length)
}

export function numericValuesByDate(entries: Entries, fieldKey: string): Map<string, number> {
  return new Map(readNumbers(entries, fieldKey))
}

export function recordedAverage(values: readonly (number | null | undefined)[]): number | null {
  const recorded = values.filter((value): value is number => Number.isFinite(value))
  if (recorded.length === 0) return null
  return recorded.reduce((sum, value) => sum + value, 0) / recorded.length
}

export function monthlyRecordedAverages(
  entries: Entries,
  fieldKey: string,
  buckets: readonly MonthBucket[],
): (number | null)[] {
  const numbers = readNumbers(entries, fieldKey)
  return buckets.map(({ start, end }) =>
    recordedAverage(
      numbers.filter(([date]) => date >= start && date <= end).map(([, value]) => value),
    ),
  )
}

function readNumbers(entries: Entries, fieldKey: string): [date: string, value: number][] {
  return entries.flatMap(({ date, value }) => {
    const number = value.kind === 'numeric' ? value.values[fieldKey] : undefined
    return Number.isFinite(number) ? [[date, number!]] : []
  })
}

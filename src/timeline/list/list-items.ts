import {
  MANUAL_TIMELINE_RECORD_TYPES,
  type ManualTimelineRecordType,
} from '@/reports/by-hand/manual-record'
import {
  buildTimelineDisplayRows,
  type TimelineDisplayRow,
  type TimelineDisplayRowOptions,
} from '@/timeline/list/display-rows'
import type { TimelineEntry } from '@/timeline/timeline-entry'

export type TimelineFilter = 'all' | 'daily' | 'visit' | 'medication' | 'signals'

/** What stands beside the line: the rows, and above them the reminder that today is still empty. */
export type TimelineListItem = (TimelineDisplayRow | { kind: 'prompt'; key: string }) & {
  /** Where a year begins. */
  year: string | null
  isLast: boolean
}

const EVERYTHING: TimelineDisplayRowOptions = {
  includeDaily: true,
  includeVisit: true,
  includeManualTypes: MANUAL_TIMELINE_RECORD_TYPES,
}

const showOnly = (
  part: 'includeDaily' | 'includeVisit' | null,
  ...includeManualTypes: ManualTimelineRecordType[]
): TimelineDisplayRowOptions => ({
  includeDaily: part === 'includeDaily',
  includeVisit: part === 'includeVisit',
  includeManualTypes,
})

const FILTERS: Readonly<Record<TimelineFilter, TimelineDisplayRowOptions>> = {
  all: EVERYTHING,
  daily: showOnly('includeDaily', 'medication_plan', 'symptom_record'),
  visit: showOnly('includeVisit', 'visit_record'),
  medication: showOnly(null, 'medication_plan'),
  signals: showOnly(null),
}

/** The days as the chosen filter shows them. */
export function listDays(
  entries: readonly TimelineEntry[],
  filter: TimelineFilter,
  today: string,
): TimelineListItem[] {
  const asksForToday =
    (filter === 'all' || filter === 'daily') && !entries.some(({ date }) => date === today)
  const rows = buildTimelineDisplayRows(entries, FILTERS[filter])
  const items = rows.map((row, place) => {
    const year = row.entry.date.slice(0, 4)
    const isNewYear = year !== rows[place - 1]?.entry.date.slice(0, 4)
    return { ...row, year: isNewYear ? year : null, isLast: place === rows.length - 1 }
  })
  if (!asksForToday) return items
  return [{ kind: 'prompt', key: 'prompt', year: null, isLast: rows.length === 0 }, ...items]
}

/** The days that a search has found, whatever they hold. */
export function listFoundDays(entries: readonly TimelineEntry[]): TimelineListItem[] {
  const rows = buildTimelineDisplayRows(entries, EVERYTHING)
  return rows.map((row, place) => ({ ...row, year: null, isLast: place === rows.length - 1 }))
}

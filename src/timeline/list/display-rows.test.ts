import { expect, test } from 'vitest'
import {
  MANUAL_TIMELINE_RECORD_TYPES,
  type ManualTimelineRecord,
  type ManualTimelineRecordType,
} from '@/reports/by-hand/manual-record'
import { buildTimelineDisplayRows } from '@/timeline/list/display-rows'
import type { TimelineDaily, TimelineEntry } from '@/timeline/timeline-entry'
import type { TimelineVisit } from '@/timeline/timeline-visit'

const visit = (id: string) => ({ id }) as TimelineVisit
const record = (id: string, type: ManualTimelineRecordType) =>
  ({ id, type }) as ManualTimelineRecord

const days: TimelineEntry[] = [
  { date: '2024-03-03', manualRecords: [record('s', 'symptom_record')] },
  {
    date: '2024-03-02',
    daily: {} as TimelineDaily,
    visits: [visit('a'), visit('b')],
    manualRecords: [record('p', 'medication_plan'), record('v', 'visit_record')],
  },
]

const all = {
  includeDaily: true,
  includeVisit: true,
  includeManualTypes: MANUAL_TIMELINE_RECORD_TYPES,
}
test.each([
  ['everything', all, '03-manual-s* 02-daily* 02-visit-a 02-visit-b 02-manual-p 02-manual-v'],
  [
    'visits',
    { ...all, includeDaily: false, includeManualTypes: ['visit_record'] as const },
    '02-visit-a* 02-visit-b 02-manual-v',
  ],
  [
    'plans',
    { includeDaily: false, includeVisit: false, includeManualTypes: ['medication_plan'] as const },
    '02-manual-p*',
  ],
])('rows of %s, the first of each day with its date', (_, options, rows) => {
  const shown = buildTimelineDisplayRows(days, options)
  expect(shown.map(({ key, showDate }) => key.slice(8) + (showDate ? '*' : '')).join(' ')).toBe(
    rows,
  )
})

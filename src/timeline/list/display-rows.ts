import type {
  ManualTimelineRecord,
  ManualTimelineRecordType,
} from '@/reports/by-hand/manual-record'
import type { TimelineDaily, TimelineEntry } from '@/timeline/timeline-entry'
import type { TimelineVisit } from '@/timeline/timeline-visit'

/** One row of the list: what the person told of a day, a visit, or a record written by hand. */
export type TimelineDisplayRow = {
  key: string
  entry: TimelineEntry
  /** On the first row of its day. */
  showDate: boolean
} & (
  | { kind: 'daily'; daily: TimelineDaily }
  | { kind: 'visit'; visit: TimelineVisit }
  | { kind: 'manual'; manualRecord: ManualTimelineRecord }
)

export interface TimelineDisplayRowOptions {
  includeDaily: boolean
  includeVisit: boolean
  includeManualTypes: readonly ManualTimelineRecordType[]
}

export function buildTimelineDisplayRows(
  entries: readonly TimelineEntry[],
  { includeDaily, includeVisit, includeManualTypes }: TimelineDisplayRowOptions,
) {
  const rows: TimelineDisplayRow[] = []
  for (const entry of entries) {
    const { date, daily, visits = [], manualRecords = [] } = entry
    const first = rows.length
    const place = () => ({ entry, showDate: rows.length === first })
    if (includeDaily && daily) rows.push({ kind: 'daily', key: `${date}-daily`, daily, ...place() })
    if (includeVisit) {
      for (const visit of visits)
        rows.push({ kind: 'visit', key: `${date}-visit-${visit.id}`, visit, ...place() })
    }
    for (const manualRecord of manualRecords) {
      if (!includeManualTypes.includes(manualRecord.type)) continue
      const key = `${date}-manual-${manualRecord.id}`
      rows.push({ kind: 'manual', key, manualRecord, ...place() })
    }
  }
  return rows
}

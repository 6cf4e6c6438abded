import type { TrendPoint } from '@/trends/trend-records'

/** Whether the value can be looked up in its report. What was typed in has none. */
export function isReportPoint(point: TrendPoint): point is TrendPoint & { reportId: string } {
  return Boolean(point.reportId) && !point.manualEntryId
}

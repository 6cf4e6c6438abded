import type { ExportTrendGroup } from '@/export/trend-read-model'
import type { TrendPoint } from '@/trends/trend-records'
import { pointWith, seriesWith } from '@/trends/trend-series.fixture'

let made = 0

/** A result of a report, with a number. */
export function makeExportPoint(known: Partial<TrendPoint> = {}): TrendPoint {
  made += 1
  return pointWith({
    id: `point-${made}`,
    observedAt: '2026-05-01',
    reportId: `report-${made}`,
    hospitalName: '云汀市中心医院',
    rawName: '白细胞计数',
    resultRaw: '5.6',
    unitRaw: '10^9/L',
    normalizedValue: 5.6,
    normalizedUnit: '10^9/L',
    chartable: true,
    ...known,
  })
}

export function makeExportGroup(
  displayName: string,
  points: readonly TrendPoint[],
): ExportTrendGroup {
  return { id: `group:${displayName}`, displayName, series: [seriesWith({ points })] }
}

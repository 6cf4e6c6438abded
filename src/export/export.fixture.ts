import type { ExportPayload } from '@/export/export-payload'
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

/** What a reader sees, with the line breaks that a person or a hospital made. */
export function textOf(html: string) {
  return html
    .replace(/>\n/g, '>')
    .replace(/<[^>]+>/g, ' ')
    .replace(/ +/g, ' ')
    .trim()
}

export const emptyPayload: ExportPayload = {
  generatedAt: '2026-05-06',
  personalInfo: null,
  medicalRecords: [],
  medicalDocuments: [],
  medicationPlans: [],
  observations: [],
  selectedTrendCategories: [],
  trendStandardHospitalName: null,
  summary: null,
  questions: null,
  includeQuestionSection: false,
  organizedLabGroups: [],
  personalRecordGroups: [],
  includeLabMatrix: true,
}

import { latestAvailableReference } from '@/indicators/reference-ranges'
import type { ValueKind } from '@/indicators/value-kinds'
import type { MetricItem } from '@/metrics/metric-item'
import { filterByPeriod } from '@/results/periods'
import type { ChartObservation } from '@/trends/chart-observation'
import type { TrendPoint, TrendSeries } from '@/trends/trend-records'
import { shownUnit } from '@/trends/trend-series'

export type ItemSeries = Pick<
  TrendSeries,
  | 'metricId'
  | 'displayName'
  | 'valueKind'
  | 'isCustom'
  | 'referenceLow'
  | 'referenceHigh'
  | 'points'
>

/** A series as the cards of indicators draw it; null for words, which have no chart, and without any result. */
export function universalToMetricItem(
  series: ItemSeries,
  periodMonths: number | null,
): MetricItem | null {
  const { displayName, valueKind, points } = series
  if (valueKind !== 'numeric' && valueKind !== 'ordinal') return null
  const observations = points
    .filter(({ observedAt }) => observedAt)
    .map((point) => universalPointToObservation(point, valueKind))
  if (observations.length === 0) return null

  const shown = filterByPeriod(points, periodMonths)
  const latest = shown.at(-1)
  const hasOwnRange =
    series.isCustom && (series.referenceLow !== null || series.referenceHigh !== null)
  const range = hasOwnRange
    ? { low: series.referenceLow, high: series.referenceHigh }
    : latestAvailableReference(shown)
  // Begins like no key of the catalogue, which knows nothing of this series.
  const key = `universal-metric:${series.metricId}`
  return {
    indicator: {
      id: key,
      key,
      displayNameZh: displayName,
      displayNameEn: displayName,
      abbreviation: null,
      canonicalUnit: latest ? shownUnit(latest) : null,
      valueType: valueKind,
      trendable: true,
      displayCategory: null,
      projectKey: null,
    },
    observations,
    chartReferenceLow: range.low,
    chartReferenceHigh: range.high,
  }
}

/** A limit such as "<0.3" keeps the unit and range that it was printed with. */
export function universalPointToObservation(
  point: TrendPoint,
  valueKind: ValueKind,
): ChartObservation {
  const isAsPrinted = valueKind === 'numeric' && !point.chartable
  const words = valueKind === 'ordinal' ? null : point.categoryValue
  return {
    id: point.id,
    observedAt: point.observedAt,
    savedAt: point.savedAt,
    rawName: point.rawName,
    normalizedValue: point.normalizedValue,
    normalizedUnit:
      (isAsPrinted ? point.sourceNormalizedUnit : point.normalizedUnit) ?? point.unitRaw,
    normalizedReferenceLow: isAsPrinted ? point.sourceReferenceLow : point.referenceLow,
    normalizedReferenceHigh: isAsPrinted ? point.sourceReferenceHigh : point.referenceHigh,
    rawValue: point.resultRaw ?? words ?? point.ordinalValue,
    rawUnit: point.unitRaw,
    rawFlag: point.flagRaw,
    rawReferenceRange: point.referenceRangeRaw,
    chartable: point.chartable,
    verificationStatus: point.verificationStatus,
    hospitalName: point.hospitalName,
    sourceReportId: point.reportId,
    reportImageUri: point.reportImageUri,
    sourceKind: point.sourceKind,
    doctorName: point.doctorName,
    departmentName: point.departmentName,
    note: point.note,
  }
}

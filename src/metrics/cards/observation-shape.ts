import { getIndicatorConfig } from '@/indicators/indicator-boards'
import type { MetricItem } from '@/metrics/metric-item'
import { resolveChartNumericValue } from '@/reports/report-values'
import type { ChartObservation } from '@/trends/chart-observation'
import { coreMetricResultType } from '@/trends/core-metric-presentation'

/** What the results of one card are, taken together. */
export type MetricObservationShape = 'mixed' | 'numeric' | 'qualitative' | 'unknown'

export function hasChartableNumericValue(observation: ChartObservation) {
  const { chartable, normalizedValue = null, rawValue = null } = observation
  return (
    chartable !== false &&
    coreMetricResultType(observation) === 'quant' &&
    resolveChartNumericValue({ normalizedValue, rawValue }) !== null
  )
}

export function isQualitative(observation: ChartObservation) {
  return coreMetricResultType(observation) === 'qual'
}

export function resolveMetricObservationShape(
  observations: readonly ChartObservation[],
): MetricObservationShape {
  const hasGrades = observations.some(isQualitative)
  if (observations.some(hasChartableNumericValue)) return hasGrades ? 'mixed' : 'numeric'
  const hasText = observations.some(({ rawValue }) => rawValue?.trim())
  return hasGrades || hasText ? 'qualitative' : 'unknown'
}

/** The results decide before what the indicator usually is. */
export function chooseCard({ indicator, observations }: MetricItem) {
  const { key, valueType, trendable } = indicator
  const shape = resolveMetricObservationShape(observations)
  if (shape === 'mixed') return 'mixed'
  if (shape === 'qualitative') return 'timeline'
  if (!trendable || valueType === 'text') return 'archive'
  if (shape === 'numeric') return 'line'
  return getIndicatorConfig(key, valueType).displayMethod === 'line_chart' ? 'line' : 'timeline'
}

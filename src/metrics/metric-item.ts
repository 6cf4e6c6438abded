import type { ObservedIndicator } from '@/metrics/metrics-store'
import type { ChartObservation } from '@/trends/chart-observation'

/** What one card draws: the results of an indicator, or of one series of a trend. */
export interface MetricItem {
  indicator: ObservedIndicator
  /** Oldest first. */
  observations: readonly ChartObservation[]
  /** Where these are given, even as null, the chart takes them in place of the latest result's range. */
  chartReferenceLow?: number | null
  chartReferenceHigh?: number | null
}

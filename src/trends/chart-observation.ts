import type { ObsSummary } from '@/results/observation-records'
import type { TrendPoint } from '@/trends/trend-records'

/** One result as charts and cards read it, whether a report brought it or the person typed it in. */
export interface ChartObservation
  extends Partial<Omit<ObsSummary, 'id' | 'observedAt' | 'sourceKind'>>, Pick<ObsSummary, 'id'> {
  observedAt: string
  /** A report, where none is given. */
  sourceKind?: TrendPoint['sourceKind']
  doctorName?: string | null
  departmentName?: string | null
  note?: string | null
}

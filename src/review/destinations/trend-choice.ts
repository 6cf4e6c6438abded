import { isRequestFailure } from '@/account/api-client'
import type { LocalIndicatorCandidate } from '@/indicators/indicator-search'
import { applyCoreIndicatorChoice } from '@/reports/report-associations'
import type { ReportItem } from '@/results/report-item'

/** Where the person wants a line to go. "automatic" leaves it to the app, which decides at the save. */
export type TrendAssignmentChoice =
  | { mode: 'automatic' }
  | {
      mode: 'existing'
      targetMetricId: string
      targetGroupId?: string
      targetStableKey: string | null
    }
  | { mode: 'new'; newMetricName: string }
  | { mode: 'core'; indicator: LocalIndicatorCandidate }

/** The choice that a line carries. A built-in indicator's isn't among them: it changes the line itself. */
export type CarriedTrendChoice = Exclude<TrendAssignmentChoice, { mode: 'core' }>

export function currentTrendChoice(item: ReportItem): CarriedTrendChoice {
  const { trendAssignmentMode: mode, trendTargetMetricId, trendNewMetricName } = item
  if (mode === 'existing' && trendTargetMetricId) {
    return {
      mode,
      targetMetricId: trendTargetMetricId,
      targetGroupId: item.trendTargetGroupId ?? undefined,
      targetStableKey: item.trendTargetStableKey ?? null,
    }
  }
  if (mode === 'new' && trendNewMetricName) return { mode, newMetricName: trendNewMetricName }
  return { mode: 'automatic' }
}

/** A line that goes where it was chosen to. A remembered choice may know the trend alone, and no series of it. */
export function applyTrendChoice(
  item: ReportItem,
  choice:
    | TrendAssignmentChoice
    | {
        mode: 'existing'
        targetMetricId: null
        targetGroupId: string
        targetStableKey: string | null
      },
): ReportItem {
  if (choice.mode === 'core') return applyCoreIndicatorChoice(item, choice.indicator)
  const target = choice.mode === 'existing' ? choice : null
  return {
    ...item,
    trendAssignmentMode: choice.mode,
    trendTargetGroupId: target?.targetGroupId ?? null,
    trendTargetMetricId: target?.targetMetricId ?? null,
    trendTargetStableKey: target?.targetStableKey ?? null,
    trendNewMetricName: choice.mode === 'new' ? choice.newMetricName : null,
  }
}

/** The code of a trend change that failed, in the service or on this phone. */
export function trendAssignmentErrorCode(error: unknown): string | null {
  const body = isRequestFailure(error) ? error.response?.data : null
  const told = (body as { message?: unknown } | null | undefined)?.message
  if (Array.isArray(told)) return told[0] ?? null
  if (typeof told === 'string') return told
  return error instanceof Error ? error.message : null
}

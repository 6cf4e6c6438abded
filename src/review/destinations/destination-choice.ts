import type { ReportItem } from '@/results/report-item'
import { currentTrendChoice, type TrendAssignmentChoice } from '@/review/destinations/trend-choice'
import {
  type ReportTrendOptions,
  type ReportTrendTarget,
  reportTrendTargetContainsMetric,
} from '@/user-metrics/trend-destinations'

/** Where a result belongs before anything is chosen. A saved result is on a series already. */
export function findCurrentChoice(
  item: ReportItem,
  currentMetricId: string | null,
): TrendAssignmentChoice {
  if (!currentMetricId) return currentTrendChoice(item)
  return {
    mode: 'existing',
    targetMetricId: currentMetricId,
    targetStableKey: item.trendTargetStableKey ?? null,
  }
}

/** The trend that a choice means among those offered; none for one that starts its own. */
export function findChosenTrend(
  choice: TrendAssignmentChoice | null,
  options: ReportTrendOptions | null,
): ReportTrendTarget | undefined {
  const metricId =
    choice?.mode === 'existing'
      ? choice.targetMetricId
      : choice?.mode === 'automatic' && options?.recommendedMetricId
  if (!metricId) return undefined
  return options?.targets.find((target) => reportTrendTargetContainsMetric(target, metricId))
}

/** Whether saving the choice would change nothing. */
export function isSameDestination(
  choice: TrendAssignmentChoice | null,
  current: TrendAssignmentChoice,
  options: ReportTrendOptions | null,
) {
  if (choice?.mode === 'new') {
    return current.mode === 'new' && choice.newMetricName === current.newMetricName
  }
  if (choice?.mode === 'existing' && current.mode === 'existing') {
    const target = findChosenTrend(choice, options)
    return (
      choice.targetMetricId === current.targetMetricId ||
      (target !== undefined && target === findChosenTrend(current, options))
    )
  }
  return choice?.mode === 'automatic' && current.mode === 'automatic'
}

export function canSaveChoice(choice: TrendAssignmentChoice | null, allowAutomatic: boolean) {
  if (choice?.mode === 'automatic') return allowAutomatic
  if (choice?.mode === 'new') return choice.newMetricName.trim() !== ''
  return choice !== null
}

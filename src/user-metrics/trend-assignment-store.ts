import {
  parseStableTrendTargetKey,
  projectKeyForIndicatorKey,
} from '@/indicators/stable-trend-keys'
import type { Sql } from '@/platform/database.types'
import type { UserMetric } from '@/user-metrics/records'

/** Where a person put a report line, as it was saved with the report. */
export interface SavedTrendAssignment {
  targetMetricId?: string | null
  targetGroupId?: string | null
  targetStableKey?: string | null
}

/**
 * The series that a saved assignment means today, after whatever became of its trend since. Reads through
 * the caller's transaction, so that rows written there count.
 */
export async function resolveActiveTrendAssignmentMetric(
  tx: Sql,
  { targetMetricId = null, targetGroupId, targetStableKey }: SavedTrendAssignment,
): Promise<string | null> {
  const inTrend = targetGroupId && (await findSeriesOfTrend(tx, targetGroupId, targetMetricId))
  if (inTrend) return inTrend.id

  const successors = await followMerges(tx, targetMetricId)
  const active = successors.find(({ state }) => state === 'active')
  if (active) return active.id
  // What a merge has swallowed is not replaced by another series that merely has the same key.
  const wasMerged = successors.some(({ state }) => state === 'merged')
  return wasMerged ? null : findSeriesByStableKey(tx, targetStableKey)
}

/** The series itself if it is still in the trend, else the trend's oldest. */
function findSeriesOfTrend(tx: Sql, groupId: string, metricId: string | null) {
  return tx.first<{ id: string }>(
    `SELECT metric.id
      FROM user_metric_group_series_links link
      JOIN user_metrics metric ON metric.id = link.metric_id
      WHERE link.group_id = ? AND metric.state = 'active'
      ORDER BY metric.id IS ? DESC, metric.created_at, metric.id
      LIMIT 1`,
    [groupId, metricId],
  )
}

/** The series and those that it was merged into, each once, even if they lead back to the first. */
function followMerges(tx: Sql, metricId: string | null) {
  return tx.all<Pick<UserMetric, 'id' | 'state'>>(
    `WITH RECURSIVE successors(id, state, merged_into_id) AS (
        SELECT id, state, merged_into_id FROM user_metrics WHERE id = ?
        UNION
        SELECT metric.id, metric.state, metric.merged_into_id
        FROM successors
        JOIN user_metrics metric ON metric.id = successors.merged_into_id
        WHERE successors.state = 'merged'
      )
      SELECT id, state FROM successors`,
    [metricId],
  )
}

/** The oldest series that the key names, provided that they all stand in one trend. */
async function findSeriesByStableKey(tx: Sql, stableKey: string | null | undefined) {
  const key = parseStableTrendTargetKey(stableKey)
  if (!key) return null
  const series = await tx.all<{
    id: string
    groupId: string
    indicatorKey: string | null
    projectKey: string | null
  }>(
    `SELECT metric.id, trend.id AS groupId, metric.linked_indicator_key AS indicatorKey,
        trend.knowledge_project_key AS projectKey
      FROM user_metrics metric
      JOIN user_metric_group_members member ON member.concept_id = metric.concept_id
      JOIN user_metric_groups trend ON trend.id = member.group_id
      WHERE metric.state = 'active'
      ORDER BY metric.created_at, metric.id`,
  )
  const named = series.filter(({ indicatorKey, projectKey }) =>
    key.kind === 'indicator'
      ? indicatorKey === key.value
      : [projectKey, projectKeyForIndicatorKey(indicatorKey)].includes(key.value),
  )
  const trends = new Set(named.map(({ groupId }) => groupId))
  return trends.size === 1 ? (named[0]?.id ?? null) : null
}

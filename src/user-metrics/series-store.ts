import { projectKeyForIndicatorKey } from '@/indicators/stable-trend-keys'
import type { Sql } from '@/platform/database.types'
import { describeNewTrend } from '@/user-metrics/changes/new-trends'
import { linkToItself } from '@/user-metrics/changes/series-links'
import type { UserMetric } from '@/user-metrics/records'
import {
  CONCEPTS,
  GROUP_MEMBERS,
  GROUP_SERIES_LINKS,
  GROUPS,
  insertMissingRows,
  METRICS,
} from '@/user-metrics/repository-tables'

/** Adds a series to the trend, or to one of its own where none is given, with what is missing of it. */
export async function addSeries(tx: Sql, metric: UserMetric, trendId: string | null) {
  const { id, conceptId, displayName, normalizedName, createdAt, updatedAt } = metric
  const { concept, group, member } = describeNewTrend(
    { id: conceptId, displayName, normalizedName },
    createdAt,
    {
      id: trendId ?? conceptId,
      knowledgeProjectKey: projectKeyForIndicatorKey(metric.linkedIndicatorKey),
    },
  )
  await insertMissingRows(tx, CONCEPTS, [concept])
  await insertMissingRows(tx, METRICS, [metric])
  if (!trendId) await insertMissingRows(tx, GROUPS, [group])
  await insertMissingRows(tx, GROUP_MEMBERS, [member])
  const made = { revision: 1, createdAt, updatedAt }
  await insertMissingRows(tx, GROUP_SERIES_LINKS, [linkToItself(id, group.id, made)])
}

/** Each series with those that it was merged into, each once, even if they lead back to the first. */
export function followMerges(tx: Sql, ids: readonly string[]) {
  return tx.all<Pick<UserMetric, 'id' | 'state'> & { firstId: string }>(
    `WITH RECURSIVE successors(firstId, id, state, merged_into_id) AS (
        SELECT id, id, state, merged_into_id FROM user_metrics
        WHERE id IN (SELECT value FROM json_each(?))
        UNION
        SELECT firstId, metric.id, metric.state, metric.merged_into_id
        FROM successors
        JOIN user_metrics metric ON metric.id = successors.merged_into_id
        WHERE successors.state = 'merged'
      )
      SELECT firstId, id, state FROM successors`,
    [JSON.stringify(ids)],
  )
}

/** By the id of each series the active one that its values are drawn in, if there is one. */
export async function findActiveSeries(
  tx: Sql,
  ids: Iterable<string>,
): Promise<ReadonlyMap<string, string>> {
  const successors = await followMerges(tx, [...new Set(ids)])
  const active = successors.filter(({ state }) => state === 'active')
  return new Map(active.map(({ firstId, id }) => [firstId, id]))
}

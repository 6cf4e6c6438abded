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

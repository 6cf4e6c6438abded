import type { Sql } from '@/platform/database.types'
import { HAS_RESULT } from '@/results/has-result'
import { readTogether } from '@/store/read-together'
import { idsOf } from '@/store/row-look-up'
import type { TrendStructure, UserMetric, UserMetricMembership } from '@/user-metrics/records'
import {
  CONCEPTS,
  GROUP_MEMBERS,
  GROUPS,
  METRICS,
  OPERATIONS,
  readRows,
  selectRows,
} from '@/user-metrics/repository-tables'
import { resolveActiveMetricId } from '@/user-metrics/snapshot-queries'

/** The trends as such: there are no more of them after many years of results. */
export async function readTrends(db: Sql) {
  return readTogether({
    concepts: readRows(db, CONCEPTS),
    groups: readRows(db, GROUPS),
    groupMembers: readRows(db, GROUP_MEMBERS),
    metrics: readRows(db, METRICS),
    operations: selectRows(db, OPERATIONS, "WHERE type = 'group' ORDER BY rowid"),
  })
}

/** The built-in indicators that the series are fed by. Each result of a concept of one's own may be a source. */
export function readIndicatorSources(db: Sql, series: readonly UserMetric[]) {
  return db.all<TrendStructure['sources'][number]>(
    `SELECT DISTINCT source.metric_id AS metricId, 'core_indicator' AS sourceKind,
        iif(source.source_kind = 'core_indicator', source.source_id, concept.linked_indicator_id)
          AS sourceId
      FROM user_metric_sources AS source
      LEFT JOIN user_lab_concepts AS concept
        ON concept.id = source.source_id AND source.source_kind = 'user_lab_concept'
      WHERE source.metric_id IN (SELECT value FROM json_each(?)) AND sourceId IS NOT NULL`,
    [JSON.stringify(idsOf(series))],
  )
}

/** Of the series that the query around it calls "value". */
function countResults(kind: UserMetricMembership['sourceKind'], table: keyof typeof HAS_RESULT) {
  return `(
    SELECT count(*)
    FROM user_metric_memberships AS membership
    JOIN ${table} AS result ON result.id = membership.source_observation_id
    WHERE membership.metric_id = value AND membership.source_kind = '${kind}'
      AND ${HAS_RESULT[table]})`
}

/** How many results and typed-in values each of the series draws, by its id. */
export async function countRecords(
  db: Sql,
  trends: Pick<TrendStructure, 'metrics'>,
  series: readonly UserMetric[],
): Promise<ReadonlyMap<string, number>> {
  const wanted = new Set(idsOf(series))
  const storedIn = idsOf(trends.metrics).filter((id) =>
    wanted.has(resolveActiveMetricId(trends, id) ?? ''),
  )
  const counts = await db.all<{ metricId: string; count: number }>(
    `SELECT value AS metricId,
        ${countResults('core_observation', 'observations')}
          + ${countResults('user_concept_observation', 'user_lab_concept_observations')}
          + (SELECT count(*) FROM manual_metric_entries WHERE metric_id = value) AS count
      FROM json_each(?)`,
    [JSON.stringify(storedIn)],
  )
  const drawn = new Map<string, number>()
  for (const { metricId, count } of counts) {
    const drawnIn = resolveActiveMetricId(trends, metricId)!
    drawn.set(drawnIn, (drawn.get(drawnIn) ?? 0) + count)
  }
  return drawn
}

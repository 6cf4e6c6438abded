import type { Sql } from '@/platform/database.types'
import {
  type DisplayGroupAnchor,
  displayAnchorId,
  type DisplayTopology,
  expandDisplayAnchors,
} from '@/user-metrics/display-group-anchors'
import type { UserMetricRepositorySnapshot } from '@/user-metrics/records'
import { GROUP_MEMBERS, MEMBERSHIPS, METRICS, readRows } from '@/user-metrics/repository-tables'

export const DISPLAY_GROUP_SCHEMA = `
CREATE TABLE IF NOT EXISTS metric_display_groups (
  id TEXT PRIMARY KEY,
  view TEXT NOT NULL CHECK(view IN ('clinical','lab')),
  default_key TEXT,
  name TEXT NOT NULL,
  normalized_name TEXT NOT NULL,
  icon TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE UNIQUE INDEX IF NOT EXISTS idx_display_group_default
  ON metric_display_groups(view, default_key) WHERE default_key IS NOT NULL;
CREATE UNIQUE INDEX IF NOT EXISTS idx_display_group_name
  ON metric_display_groups(view, normalized_name) WHERE default_key IS NULL;
CREATE TABLE IF NOT EXISTS metric_display_group_anchors (
  id TEXT PRIMARY KEY,
  group_id TEXT NOT NULL REFERENCES metric_display_groups(id) ON DELETE CASCADE,
  kind TEXT NOT NULL CHECK(kind IN ('metric','concept','source')),
  target TEXT NOT NULL,
  UNIQUE(group_id, kind, target)
);
`

type StoredTrends = Pick<UserMetricRepositorySnapshot, 'metrics' | 'groupMembers' | 'memberships'>

/**
 * Anchors every display group also on what now holds its metrics. It belongs into the transaction that
 * merges or regroups them. Whoever knows the trends as they were before that and as they are since, gives both,
 * so that the old state leads on to the new.
 */
export async function reconcileDisplayGroupAnchors(tx: Sql, states?: readonly StoredTrends[]) {
  const anchors = await loadDisplayAnchors(tx)
  if (anchors.length === 0) return
  const topologies = states?.map(describeTopology) ?? [await loadDisplayTopology(tx)]
  let expanded = anchors
  for (const topology of topologies) expanded = expandDisplayAnchors(expanded, topology)
  await insertDisplayAnchors(tx, expanded.slice(anchors.length))
}

/** Sync may have left some of a group that another phone has deleted. */
export function loadDisplayAnchors(db: Sql) {
  return db.all<DisplayGroupAnchor>(
    `SELECT group_id AS groupId, kind, target FROM metric_display_group_anchors
      WHERE group_id IN (SELECT id FROM metric_display_groups)`,
  )
}

export async function loadDisplayTopology(db: Sql): Promise<DisplayTopology> {
  return describeTopology({
    metrics: await readRows(db, METRICS),
    groupMembers: await readRows(db, GROUP_MEMBERS),
    memberships: await readRows(db, MEMBERSHIPS),
  })
}

function describeTopology({ metrics, groupMembers, memberships }: StoredTrends): DisplayTopology {
  return {
    metrics,
    members: groupMembers,
    sources: memberships.flatMap((membership) => {
      const { metricId, sourceKind, sourceObservationId } = membership
      const { sourceReportId: reportId, sourceReportItemId: lineId } = membership
      const result = { target: `${sourceKind}:${sourceObservationId}`, metricId }
      const line = { target: `report_item:${reportId}:${lineId}`, metricId }
      return reportId && lineId ? [result, line] : [result]
    }),
  }
}

export async function insertDisplayAnchors(db: Sql, anchors: readonly DisplayGroupAnchor[]) {
  if (anchors.length === 0) return
  const rows = anchors.map((anchor) => ({ id: displayAnchorId(anchor), ...anchor }))
  await db.run(
    `INSERT OR IGNORE INTO metric_display_group_anchors (id, group_id, kind, target)
      SELECT value ->> 'id', value ->> 'groupId', value ->> 'kind', value ->> 'target'
      FROM json_each(?)`,
    [JSON.stringify(rows)],
  )
}

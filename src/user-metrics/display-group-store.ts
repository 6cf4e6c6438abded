import type { Sql } from '@/platform/database.types'
import {
  type DisplayGroupAnchor,
  displayAnchorId,
  type DisplayTopology,
  expandDisplayAnchors,
} from '@/user-metrics/display-group-anchors'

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

/**
 * Anchors every display group also on what now holds its metrics. It belongs into the transaction that
 * merges or regroups them: before the change, so that the old state leads on to the new, and after it.
 */
export async function reconcileDisplayGroupAnchors(tx: Sql) {
  const anchors = await loadDisplayAnchors(tx)
  if (anchors.length === 0) return
  const expanded = expandDisplayAnchors(anchors, await loadDisplayTopology(tx))
  await insertDisplayAnchors(tx, expanded.slice(anchors.length))
}

export function loadDisplayAnchors(db: Sql) {
  return db.all<DisplayGroupAnchor>(
    'SELECT group_id AS groupId, kind, target FROM metric_display_group_anchors',
  )
}

export async function loadDisplayTopology(db: Sql): Promise<DisplayTopology> {
  return {
    metrics: await db.all(`
      SELECT id, concept_id AS conceptId, state, merged_into_id AS mergedIntoId
      FROM user_metrics`),
    members: await db.all(`
      SELECT group_id AS groupId, concept_id AS conceptId
      FROM user_metric_group_members`),
    sources: await db.all(`
      SELECT source_kind || ':' || source_observation_id AS target, metric_id AS metricId
      FROM user_metric_memberships
      UNION
      SELECT 'report_item:' || source_report_id || ':' || source_report_item_id, metric_id
      FROM user_metric_memberships
      WHERE source_report_id <> '' AND source_report_item_id <> ''`),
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

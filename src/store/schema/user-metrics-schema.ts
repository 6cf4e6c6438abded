import type { Sql } from '@/platform/database.types'
import { addColumns } from '@/store/schema/add-columns'

export const USER_METRICS_SCHEMA = `
CREATE TABLE IF NOT EXISTS user_metric_concepts (
  id TEXT PRIMARY KEY,
  display_name TEXT NOT NULL,
  normalized_name TEXT NOT NULL,
  revision INTEGER NOT NULL DEFAULT 1,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_user_metric_concepts_updated
  ON user_metric_concepts(updated_at);

CREATE TABLE IF NOT EXISTS user_metric_groups (
  id TEXT PRIMARY KEY,
  primary_concept_id TEXT NOT NULL UNIQUE,
  display_name TEXT NOT NULL,
  normalized_name TEXT NOT NULL,
  knowledge_project_key TEXT,
  revision INTEGER NOT NULL DEFAULT 1,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_user_metric_groups_updated
  ON user_metric_groups(updated_at);

CREATE TABLE IF NOT EXISTS user_metric_group_members (
  id TEXT PRIMARY KEY,
  group_id TEXT NOT NULL,
  concept_id TEXT NOT NULL UNIQUE,
  joined_at TEXT NOT NULL,
  revision INTEGER NOT NULL DEFAULT 1,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  UNIQUE (group_id, concept_id)
);
CREATE INDEX IF NOT EXISTS idx_user_metric_group_members_group
  ON user_metric_group_members(group_id);

CREATE TABLE IF NOT EXISTS user_metrics (
  id TEXT PRIMARY KEY,
  concept_id TEXT NOT NULL,
  display_name TEXT NOT NULL,
  normalized_name TEXT NOT NULL,
  value_kind TEXT NOT NULL,
  origin_kind TEXT NOT NULL DEFAULT 'lab',
  standard_unit_raw TEXT,
  reference_low REAL,
  reference_high REAL,
  specimen_family TEXT,
  status_scale TEXT,
  method_keys_json TEXT NOT NULL DEFAULT '[]',
  linked_indicator_id TEXT,
  state TEXT NOT NULL DEFAULT 'active',
  merged_into_id TEXT,
  revision INTEGER NOT NULL DEFAULT 0,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  linked_indicator_key TEXT
);
CREATE INDEX IF NOT EXISTS idx_user_metrics_state_updated
  ON user_metrics(state, updated_at);

CREATE TABLE IF NOT EXISTS user_metric_group_series_links (
  id TEXT PRIMARY KEY,
  group_id TEXT NOT NULL,
  metric_id TEXT NOT NULL UNIQUE,
  anchor_metric_id TEXT NOT NULL,
  conversion_indicator_id TEXT,
  conversion_from_unit TEXT,
  conversion_to_unit TEXT,
  conversion_multiplier REAL,
  conversion_offset REAL,
  revision INTEGER NOT NULL DEFAULT 1,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_user_metric_group_links_group
  ON user_metric_group_series_links(group_id, anchor_metric_id);

CREATE TABLE IF NOT EXISTS manual_metric_entries (
  id TEXT PRIMARY KEY,
  metric_id TEXT NOT NULL,
  input_kind TEXT NOT NULL,
  observed_at TEXT NOT NULL,
  result_raw TEXT NOT NULL,
  normalized_value REAL,
  normalized_unit TEXT,
  reference_low REAL,
  reference_high REAL,
  source_kind TEXT NOT NULL,
  hospital_name TEXT,
  doctor_name TEXT,
  department_name TEXT,
  note TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_manual_metric_entries_metric
  ON manual_metric_entries(metric_id, observed_at);

CREATE TABLE IF NOT EXISTS user_metric_sources (
  id TEXT PRIMARY KEY,
  metric_id TEXT NOT NULL,
  source_kind TEXT NOT NULL,
  source_id TEXT NOT NULL,
  context_key TEXT NOT NULL,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  UNIQUE (source_kind, source_id, context_key)
);
CREATE INDEX IF NOT EXISTS idx_user_metric_sources_metric
  ON user_metric_sources(metric_id);

CREATE TABLE IF NOT EXISTS user_metric_unit_conversions (
  indicator_id TEXT NOT NULL,
  from_unit TEXT NOT NULL,
  to_unit TEXT NOT NULL,
  multiplier REAL NOT NULL,
  offset REAL NOT NULL DEFAULT 0,
  safe_auto_convert INTEGER NOT NULL DEFAULT 0,
  updated_at TEXT NOT NULL,
  PRIMARY KEY (indicator_id, from_unit, to_unit)
);

CREATE TABLE IF NOT EXISTS user_metric_memberships (
  id TEXT PRIMARY KEY,
  metric_id TEXT NOT NULL,
  source_kind TEXT NOT NULL,
  source_observation_id TEXT NOT NULL,
  source_report_id TEXT,
  source_report_item_id TEXT,
  origin_metric_id TEXT NOT NULL,
  assigned_by TEXT NOT NULL,
  rule_id TEXT,
  operation_id TEXT,
  needs_review INTEGER NOT NULL DEFAULT 0,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  UNIQUE (source_kind, source_observation_id)
);
CREATE INDEX IF NOT EXISTS idx_user_metric_memberships_metric
  ON user_metric_memberships(metric_id);
CREATE INDEX IF NOT EXISTS idx_user_metric_memberships_report_item
  ON user_metric_memberships(source_report_id, source_report_item_id);

CREATE TABLE IF NOT EXISTS user_metric_rules (
  id TEXT PRIMARY KEY,
  metric_id TEXT NOT NULL,
  match_key TEXT NOT NULL UNIQUE,
  normalized_alias TEXT NOT NULL,
  specimen_family TEXT,
  value_kind TEXT NOT NULL,
  unit_key TEXT,
  method_key TEXT,
  hospital_name TEXT,
  report_type TEXT,
  section_name_raw TEXT,
  source TEXT NOT NULL,
  reason TEXT,
  disabled_at TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_user_metric_rules_metric
  ON user_metric_rules(metric_id);

CREATE TABLE IF NOT EXISTS user_metric_operations (
  id TEXT PRIMARY KEY,
  type TEXT NOT NULL,
  source_metric_id TEXT,
  target_metric_id TEXT,
  payload_json TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'applied',
  created_at TEXT NOT NULL,
  undone_at TEXT
);

CREATE TABLE IF NOT EXISTS knowledge_project_regroup_operations (
  id TEXT PRIMARY KEY,
  project_key TEXT NOT NULL,
  primary_group_id TEXT NOT NULL,
  incoming_group_id TEXT NOT NULL,
  payload_json TEXT NOT NULL,
  status TEXT NOT NULL DEFAULT 'applied',
  created_at TEXT NOT NULL,
  undone_at TEXT
);
CREATE INDEX IF NOT EXISTS idx_knowledge_project_regroup_status
  ON knowledge_project_regroup_operations(status, created_at);
`

/** Gives files of earlier versions the columns that they lack, then indexes what those hold. */
export async function upgradeUserMetricsSchema(db: Sql) {
  await addColumns(db, 'user_metrics', [
    'reference_low REAL',
    'reference_high REAL',
    "origin_kind TEXT NOT NULL DEFAULT 'lab'",
    'concept_id TEXT',
  ])
  await addColumns(db, 'user_metric_groups', ['knowledge_project_key TEXT'])
  await db.exec(`
    CREATE INDEX IF NOT EXISTS idx_user_metric_groups_knowledge_project
      ON user_metric_groups(knowledge_project_key);
    CREATE INDEX IF NOT EXISTS idx_user_metrics_concept_state
      ON user_metrics(concept_id, state);
  `)
}

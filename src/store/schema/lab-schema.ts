import type { Sql } from '@/platform/database.types'
import { addColumns } from '@/store/schema/add-columns'

export const LAB_SCHEMA = `
CREATE TABLE IF NOT EXISTS lab_reports (
  id TEXT PRIMARY KEY,
  server_id TEXT,
  image_uri TEXT,
  hospital_name TEXT,
  department_name TEXT,
  report_date TEXT,
  report_type TEXT,
  doctor_name TEXT,
  status TEXT NOT NULL DEFAULT 'verified',
  created_at TEXT NOT NULL DEFAULT '',
  review_snapshot_json TEXT
);

CREATE TABLE IF NOT EXISTS observations (
  id TEXT PRIMARY KEY,
  indicator_id TEXT,
  indicator_key TEXT,
  indicator_name_zh TEXT NOT NULL,
  display_category TEXT,
  canonical_unit TEXT,
  observed_at TEXT NOT NULL,
  raw_value TEXT,
  raw_unit TEXT,
  raw_flag TEXT,
  raw_reference_range TEXT,
  normalized_value REAL,
  normalized_unit TEXT,
  normalized_ref_low REAL,
  normalized_ref_high REAL,
  hospital_name TEXT,
  report_type TEXT,
  source_report_id TEXT,
  source_report_item_id TEXT,
  verification_status TEXT NOT NULL DEFAULT 'verified',
  value_kind TEXT NOT NULL DEFAULT 'numeric',
  created_at TEXT NOT NULL DEFAULT ''
);

CREATE TABLE IF NOT EXISTS user_lab_concepts (
  id TEXT PRIMARY KEY,
  server_concept_id TEXT,
  display_name TEXT NOT NULL,
  normalized_name TEXT NOT NULL,
  standard_unit_raw TEXT,
  specimen_hint TEXT,
  value_kind TEXT NOT NULL DEFAULT 'numeric',
  status_scale TEXT,
  linked_indicator_id TEXT,
  match_source TEXT,
  match_reason TEXT,
  is_archived INTEGER NOT NULL DEFAULT 0,
  created_at TEXT NOT NULL DEFAULT '',
  updated_at TEXT NOT NULL DEFAULT '',
  linked_indicator_key TEXT
);
CREATE INDEX IF NOT EXISTS idx_user_lab_concepts_active
  ON user_lab_concepts(is_archived, updated_at);

CREATE TABLE IF NOT EXISTS user_lab_concept_observations (
  id TEXT PRIMARY KEY,
  concept_id TEXT NOT NULL,
  source_report_id TEXT NOT NULL,
  report_item_id TEXT NOT NULL UNIQUE,
  observed_at TEXT NOT NULL,
  raw_name TEXT NOT NULL,
  raw_value TEXT,
  raw_unit TEXT,
  raw_flag TEXT,
  raw_reference_range TEXT,
  numeric_value REAL,
  normalized_value REAL,
  normalized_unit TEXT,
  normalized_ref_low REAL,
  normalized_ref_high REAL,
  ordinal_value TEXT,
  category_value TEXT,
  specimen_hint TEXT,
  section_name_raw TEXT,
  method_raw TEXT,
  match_source TEXT,
  normalization_reason TEXT,
  confidence REAL,
  hospital_name TEXT,
  report_type TEXT,
  created_at TEXT NOT NULL DEFAULT '',
  updated_at TEXT NOT NULL DEFAULT ''
);
CREATE INDEX IF NOT EXISTS idx_user_lab_concept_obs_concept
  ON user_lab_concept_observations(concept_id, observed_at);
CREATE INDEX IF NOT EXISTS idx_user_lab_concept_obs_report
  ON user_lab_concept_observations(source_report_id);

CREATE TABLE IF NOT EXISTS user_lab_concept_aliases (
  id TEXT PRIMARY KEY,
  server_mapping_id TEXT,
  concept_id TEXT NOT NULL,
  match_key TEXT NOT NULL,
  normalized_alias TEXT NOT NULL,
  specimen_family TEXT,
  value_kind TEXT NOT NULL,
  unit_key TEXT,
  hospital_name TEXT,
  report_type TEXT,
  section_name_raw TEXT,
  method_raw TEXT,
  source TEXT NOT NULL,
  reason TEXT,
  created_at TEXT NOT NULL DEFAULT '',
  updated_at TEXT NOT NULL DEFAULT ''
);
CREATE UNIQUE INDEX IF NOT EXISTS idx_user_lab_aliases_server_id
  ON user_lab_concept_aliases(server_mapping_id);
CREATE UNIQUE INDEX IF NOT EXISTS idx_user_lab_aliases_match_key
  ON user_lab_concept_aliases(match_key);
CREATE INDEX IF NOT EXISTS idx_user_lab_aliases_concept
  ON user_lab_concept_aliases(concept_id);

CREATE TABLE IF NOT EXISTS report_save_outbox (
  report_id TEXT PRIMARY KEY,
  client_save_id TEXT NOT NULL UNIQUE,
  request_json TEXT NOT NULL,
  server_response_json TEXT,
  state TEXT NOT NULL DEFAULT 'pending_server',
  attempts INTEGER NOT NULL DEFAULT 0,
  next_attempt_at TEXT,
  last_error_code TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_report_save_outbox_ready
  ON report_save_outbox(state, next_attempt_at, created_at);
`

/** Gives files of earlier versions the columns that they lack, then indexes what those hold. */
export async function upgradeLabSchema(db: Sql) {
  await addColumns(db, 'lab_reports', ['department_name TEXT', 'review_snapshot_json TEXT'])
  await addColumns(db, 'observations', [
    "value_kind TEXT NOT NULL DEFAULT 'numeric'",
    'source_report_item_id TEXT',
  ])
  await addColumns(db, 'user_lab_concepts', [
    'server_concept_id TEXT',
    'linked_indicator_id TEXT',
    'match_source TEXT',
    'match_reason TEXT',
  ])
  await addColumns(db, 'user_lab_concept_observations', [
    'normalized_value REAL',
    'normalized_unit TEXT',
    'normalized_ref_low REAL',
    'normalized_ref_high REAL',
    'ordinal_value TEXT',
    'category_value TEXT',
    'specimen_hint TEXT',
    'section_name_raw TEXT',
    'method_raw TEXT',
    'match_source TEXT',
    'normalization_reason TEXT',
    'confidence REAL',
  ])
  await db.exec(`
    CREATE UNIQUE INDEX IF NOT EXISTS idx_user_lab_concepts_server_id
      ON user_lab_concepts(server_concept_id);
    CREATE INDEX IF NOT EXISTS idx_user_lab_concepts_name
      ON user_lab_concepts(normalized_name, created_at);
    CREATE INDEX IF NOT EXISTS idx_user_lab_concepts_indicator
      ON user_lab_concepts(linked_indicator_id, created_at);
    CREATE INDEX IF NOT EXISTS idx_user_lab_aliases_name
      ON user_lab_concept_aliases(normalized_alias, created_at);
    CREATE INDEX IF NOT EXISTS idx_observations_report_item
      ON observations(source_report_id, source_report_item_id);
  `)
}

/** Fails while two reports share a server id, so duplicates go first. */
export const LAB_REPORT_SERVER_ID_INDEX = `
CREATE UNIQUE INDEX IF NOT EXISTS idx_lab_reports_server_id
  ON lab_reports(server_id);
`

import type { Database } from '@/platform/database.types'

/**
 * The tables that have gained columns since, as the first versions of the app made them. This text never
 * changes: files like these are on people's phones.
 */
const FIRST_TABLES = `
CREATE TABLE lab_reports (
  id TEXT PRIMARY KEY, server_id TEXT, image_uri TEXT, hospital_name TEXT, report_date TEXT,
  report_type TEXT, doctor_name TEXT, status TEXT NOT NULL DEFAULT 'verified',
  created_at TEXT NOT NULL DEFAULT ''
);
CREATE TABLE observations (
  id TEXT PRIMARY KEY, indicator_id TEXT, indicator_key TEXT, indicator_name_zh TEXT NOT NULL,
  display_category TEXT, canonical_unit TEXT, observed_at TEXT NOT NULL, raw_value TEXT,
  raw_unit TEXT, raw_flag TEXT, raw_reference_range TEXT, normalized_value REAL,
  normalized_unit TEXT, normalized_ref_low REAL, normalized_ref_high REAL, hospital_name TEXT,
  report_type TEXT, source_report_id TEXT, verification_status TEXT NOT NULL DEFAULT 'verified',
  created_at TEXT NOT NULL DEFAULT ''
);
CREATE TABLE user_lab_concepts (
  id TEXT PRIMARY KEY, display_name TEXT NOT NULL, normalized_name TEXT NOT NULL,
  standard_unit_raw TEXT, specimen_hint TEXT, value_kind TEXT NOT NULL DEFAULT 'numeric',
  status_scale TEXT, is_archived INTEGER NOT NULL DEFAULT 0,
  created_at TEXT NOT NULL DEFAULT '', updated_at TEXT NOT NULL DEFAULT ''
);
CREATE TABLE user_lab_concept_observations (
  id TEXT PRIMARY KEY, concept_id TEXT NOT NULL, source_report_id TEXT NOT NULL,
  report_item_id TEXT NOT NULL UNIQUE, observed_at TEXT NOT NULL, raw_name TEXT NOT NULL,
  raw_value TEXT, raw_unit TEXT, raw_flag TEXT, raw_reference_range TEXT, numeric_value REAL,
  hospital_name TEXT, report_type TEXT, created_at TEXT NOT NULL DEFAULT '',
  updated_at TEXT NOT NULL DEFAULT ''
);
CREATE TABLE user_metric_groups (
  id TEXT PRIMARY KEY, primary_concept_id TEXT NOT NULL UNIQUE, display_name TEXT NOT NULL,
  normalized_name TEXT NOT NULL, revision INTEGER NOT NULL DEFAULT 1, created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE TABLE user_metrics (
  id TEXT PRIMARY KEY, display_name TEXT NOT NULL, normalized_name TEXT NOT NULL,
  value_kind TEXT NOT NULL, standard_unit_raw TEXT, specimen_family TEXT, status_scale TEXT,
  method_keys_json TEXT NOT NULL DEFAULT '[]', linked_indicator_id TEXT,
  state TEXT NOT NULL DEFAULT 'active', merged_into_id TEXT,
  revision INTEGER NOT NULL DEFAULT 0, created_at TEXT NOT NULL, updated_at TEXT NOT NULL
);
CREATE TABLE medications (
  id TEXT PRIMARY KEY, name TEXT NOT NULL, strength TEXT,
  pills_per_time REAL NOT NULL DEFAULT 1, freq_mode TEXT NOT NULL DEFAULT 'daily',
  weekdays TEXT NOT NULL DEFAULT '[]', interval_days INTEGER, cycle_on INTEGER,
  cycle_off INTEGER, times TEXT NOT NULL DEFAULT '["08:00","20:00"]',
  reminder INTEGER NOT NULL DEFAULT 0, start_date TEXT NOT NULL DEFAULT '', end_date TEXT,
  color_key TEXT NOT NULL DEFAULT 'sageMid', is_active INTEGER NOT NULL DEFAULT 1,
  sort_order INTEGER NOT NULL DEFAULT 0, created_at TEXT NOT NULL DEFAULT '',
  updated_at TEXT NOT NULL DEFAULT ''
);
CREATE TABLE manual_timeline_records (
  id TEXT PRIMARY KEY, record_type TEXT NOT NULL, record_date TEXT NOT NULL, title TEXT,
  hospital_name TEXT, department_name TEXT, doctor_name TEXT, examination_notes TEXT,
  notes TEXT, created_at TEXT NOT NULL, updated_at TEXT NOT NULL
);
CREATE TABLE medical_records (
  id TEXT PRIMARY KEY, image_uri TEXT, hospital_name TEXT, visit_date TEXT,
  chief_complaint TEXT, diagnosis TEXT, treatment TEXT, notes TEXT,
  created_at TEXT NOT NULL DEFAULT '', updated_at TEXT NOT NULL DEFAULT ''
);
CREATE TABLE medical_documents (
  id TEXT PRIMARY KEY, image_uri TEXT, title_raw TEXT, hospital_name TEXT, department_name TEXT,
  document_date TEXT, sections_json TEXT NOT NULL DEFAULT '[]',
  raw_text TEXT NOT NULL DEFAULT '', extraction_version INTEGER NOT NULL DEFAULT 1,
  created_at TEXT NOT NULL DEFAULT '', updated_at TEXT NOT NULL DEFAULT ''
);
CREATE TABLE local_image_archives (
  id TEXT PRIMARY KEY, image_uri TEXT NOT NULL, archive_date TEXT NOT NULL, archive_time TEXT,
  hospital_name TEXT NOT NULL, department_name TEXT, doctor_name TEXT, created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL
);
CREATE TABLE consult_recordings (
  id TEXT PRIMARY KEY, hospital_name TEXT, department_name TEXT, recorded_at TEXT NOT NULL,
  duration_sec INTEGER NOT NULL DEFAULT 0, audio_uri TEXT NOT NULL,
  transcript TEXT NOT NULL DEFAULT '', created_at TEXT NOT NULL DEFAULT '',
  updated_at TEXT NOT NULL DEFAULT ''
);
CREATE TABLE lab_history_repair_runs (
  id TEXT PRIMARY KEY, server_run_id TEXT, client_run_id TEXT NOT NULL UNIQUE,
  status TEXT NOT NULL, total_reports INTEGER NOT NULL,
  uploaded_reports INTEGER NOT NULL DEFAULT 0, processed_reports INTEGER NOT NULL DEFAULT 0,
  manifest_hash TEXT, last_error_code TEXT, started_at TEXT NOT NULL, completed_at TEXT,
  undone_at TEXT, updated_at TEXT NOT NULL
);
CREATE TABLE local_materials (
  kind TEXT NOT NULL, source_id TEXT NOT NULL, source_version TEXT, original_json TEXT NOT NULL,
  draft_json TEXT NOT NULL, local_revision INTEGER NOT NULL DEFAULT 0,
  committed_revision INTEGER NOT NULL DEFAULT 0, image_uri TEXT, image_json TEXT,
  image_sha256 TEXT, state TEXT NOT NULL DEFAULT 'draft', legacy_json TEXT,
  created_at TEXT NOT NULL, updated_at TEXT NOT NULL, PRIMARY KEY (kind, source_id)
);
CREATE TABLE pins (id TEXT PRIMARY KEY);
CREATE TABLE user_metric_sync_outbox (id TEXT PRIMARY KEY);
`

const TABLES_OF_VERSION_12 = `
ALTER TABLE user_lab_concepts ADD COLUMN linked_indicator_key TEXT;
ALTER TABLE user_metrics ADD COLUMN linked_indicator_key TEXT;
CREATE INDEX idx_user_lab_concepts_linked_indicator_key ON user_lab_concepts(linked_indicator_key);
CREATE INDEX idx_user_metrics_linked_indicator_key ON user_metrics(linked_indicator_key);
CREATE TABLE report_trend_assignment_drafts (
  report_id TEXT NOT NULL, report_item_id TEXT NOT NULL, assignment_mode TEXT NOT NULL,
  target_group_id TEXT, target_metric_id TEXT, target_indicator_key TEXT, new_metric_name TEXT,
  updated_at TEXT NOT NULL, PRIMARY KEY (report_id, report_item_id)
);
CREATE INDEX idx_report_trend_assignment_drafts_updated
  ON report_trend_assignment_drafts(updated_at);
`

/** Makes the new file one that an earlier version left; 0 is from before versions were noted in it. */
export async function makeOlderDatabase(db: Database, version: number) {
  await db.exec(FIRST_TABLES)
  if (version >= 12) await db.exec(TABLES_OF_VERSION_12)
  await db.exec(`PRAGMA user_version = ${version}`)
}

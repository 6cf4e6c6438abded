import type { Sql } from '@/platform/database.types'
import { addColumns } from '@/store/schema/add-columns'

export const LOCAL_MATERIAL_SCHEMA = `
CREATE TABLE IF NOT EXISTS local_upload_assets (
  id TEXT PRIMARY KEY,
  image_uri TEXT NOT NULL,
  created_at TEXT NOT NULL
);

CREATE TABLE IF NOT EXISTS local_materials (
  kind TEXT NOT NULL,
  source_id TEXT NOT NULL,
  source_version TEXT,
  receipt_json TEXT,
  acknowledged_version TEXT,
  original_json TEXT NOT NULL,
  draft_json TEXT NOT NULL,
  local_revision INTEGER NOT NULL DEFAULT 0,
  committed_revision INTEGER NOT NULL DEFAULT 0,
  image_uri TEXT,
  image_json TEXT,
  image_sha256 TEXT,
  state TEXT NOT NULL DEFAULT 'draft',
  legacy_json TEXT,
  created_at TEXT NOT NULL,
  updated_at TEXT NOT NULL,
  PRIMARY KEY (kind, source_id)
);

CREATE TABLE IF NOT EXISTS local_material_jobs (
  kind TEXT NOT NULL,
  source_id TEXT NOT NULL,
  operation TEXT NOT NULL,
  operation_id TEXT NOT NULL,
  attempts INTEGER NOT NULL DEFAULT 0,
  next_attempt_at TEXT,
  last_error_code TEXT,
  created_at TEXT NOT NULL,
  PRIMARY KEY (kind, source_id, operation)
);
CREATE INDEX IF NOT EXISTS idx_local_material_jobs_ready
  ON local_material_jobs(next_attempt_at, created_at);
`

/** Gives files of earlier versions the columns that they lack. */
export async function upgradeLocalMaterialSchema(db: Sql) {
  await addColumns(db, 'local_materials', ['receipt_json TEXT', 'acknowledged_version TEXT'])
}

import type { Sql } from '@/platform/database.types'
import { addColumns } from '@/store/schema/add-columns'

export const LAB_REPAIR_SCHEMA = `
CREATE TABLE IF NOT EXISTS lab_history_repair_runs (
  id TEXT PRIMARY KEY,
  server_run_id TEXT,
  client_run_id TEXT NOT NULL UNIQUE,
  status TEXT NOT NULL,
  total_reports INTEGER NOT NULL,
  uploaded_reports INTEGER NOT NULL DEFAULT 0,
  processed_reports INTEGER NOT NULL DEFAULT 0,
  apply_attempts INTEGER NOT NULL DEFAULT 0,
  retry_count INTEGER NOT NULL DEFAULT 0,
  manual_retry_count INTEGER NOT NULL DEFAULT 0,
  next_retry_at TEXT,
  campaign_key TEXT,
  support_state TEXT NOT NULL DEFAULT 'none',
  support_retention_expires_at TEXT,
  manifest_hash TEXT,
  last_error_code TEXT,
  started_at TEXT NOT NULL,
  completed_at TEXT,
  completion_acknowledged_at TEXT,
  undone_at TEXT,
  updated_at TEXT NOT NULL
);
CREATE INDEX IF NOT EXISTS idx_lab_history_repair_status
  ON lab_history_repair_runs(status, updated_at);

CREATE TABLE IF NOT EXISTS lab_history_repair_journal (
  id TEXT PRIMARY KEY,
  run_id TEXT NOT NULL,
  report_id TEXT NOT NULL,
  item_key TEXT NOT NULL,
  before_json TEXT NOT NULL,
  after_json TEXT NOT NULL,
  created_at TEXT NOT NULL,
  UNIQUE (run_id, report_id, item_key),
  FOREIGN KEY (run_id) REFERENCES lab_history_repair_runs(id) ON DELETE CASCADE
);
CREATE INDEX IF NOT EXISTS idx_lab_history_repair_journal_run
  ON lab_history_repair_journal(run_id, report_id);
`

/** Gives files of earlier versions the columns that they lack. */
export async function upgradeLabRepairSchema(db: Sql) {
  await addColumns(db, 'lab_history_repair_runs', [
    'apply_attempts INTEGER NOT NULL DEFAULT 0',
    'retry_count INTEGER NOT NULL DEFAULT 0',
    'next_retry_at TEXT',
    'completion_acknowledged_at TEXT',
    'manual_retry_count INTEGER NOT NULL DEFAULT 0',
    'campaign_key TEXT',
    "support_state TEXT NOT NULL DEFAULT 'none'",
    'support_retention_expires_at TEXT',
  ])
}

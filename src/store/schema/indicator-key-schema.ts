import type { Sql } from '@/platform/database.types'
import { addColumns } from '@/store/schema/add-columns'

/** What version 12 brought: the stable keys of linked indicators, and the trends chosen in a review. */
export async function installIndicatorKeys(db: Sql) {
  await addColumns(db, 'user_lab_concepts', ['linked_indicator_key TEXT'])
  await addColumns(db, 'user_metrics', ['linked_indicator_key TEXT'])
  await db.exec(`
    CREATE INDEX IF NOT EXISTS idx_user_lab_concepts_linked_indicator_key
      ON user_lab_concepts(linked_indicator_key);
    CREATE INDEX IF NOT EXISTS idx_user_metrics_linked_indicator_key
      ON user_metrics(linked_indicator_key);

    CREATE TABLE IF NOT EXISTS report_trend_assignment_drafts (
      report_id TEXT NOT NULL,
      report_item_id TEXT NOT NULL,
      assignment_mode TEXT NOT NULL,
      target_group_id TEXT,
      target_metric_id TEXT,
      target_indicator_key TEXT,
      new_metric_name TEXT,
      updated_at TEXT NOT NULL,
      PRIMARY KEY (report_id, report_item_id)
    );
    CREATE INDEX IF NOT EXISTS idx_report_trend_assignment_drafts_updated
      ON report_trend_assignment_drafts(updated_at);
  `)
}

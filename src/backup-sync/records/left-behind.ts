import type { Sql } from '@/platform/database.types'
import type { RecordSyncTable } from '@/store/schema/record-sync-entities'

type Belonging = [table: RecordSyncTable, column: string, whole: RecordSyncTable, key: string]

/** Rows that mean nothing without the one that a column names. */
const BELONGINGS: readonly Belonging[] = [
  ['observations', 'source_report_id', 'lab_reports', 'server_id'],
  ['user_lab_concept_observations', 'source_report_id', 'lab_reports', 'server_id'],
  ['user_metric_memberships', 'source_report_id', 'lab_reports', 'server_id'],
  ['manual_timeline_medications', 'record_id', 'manual_timeline_records', 'id'],
  ['manual_timeline_attachments', 'record_id', 'manual_timeline_records', 'id'],
  ['body_signal_entries', 'signal_id', 'custom_body_signals', 'id'],
]

/**
 * Who deletes a report deletes the results that their phone knows. Those that another phone wrote meanwhile would
 * stand on the trends for ever. Gives the tables that it has changed, and adds the images that the rows showed.
 */
export async function removeLeftBehind(
  tx: Sql,
  received: ReadonlySet<string>,
  images: { uri: string }[],
): Promise<RecordSyncTable[]> {
  const changed: RecordSyncTable[] = []
  for (const [table, column, whole, key] of BELONGINGS) {
    if (!received.has(table) && !received.has(whole)) continue
    const left = await tx.all<{ uri: string | null }>(
      `DELETE FROM ${table} WHERE ${column} IN (
          SELECT entity_id FROM record_sync_shadow AS agreed
          WHERE entity_type = '${whole}' AND deleted = 1
            AND NOT EXISTS (SELECT 1 FROM ${whole} WHERE ${key} = agreed.entity_id))
        RETURNING ${table === 'manual_timeline_attachments' ? 'image_uri' : 'NULL'} AS uri`,
    )
    if (left.length === 0) continue
    changed.push(table)
    for (const { uri } of left) if (uri) images.push({ uri })
  }
  return changed
}

import type { Sql } from '@/platform/database.types'
import type { RecordSyncTable } from '@/store/schema/record-sync-entities'

type Belonging = [table: RecordSyncTable, column: string, whole: RecordSyncTable]

/** Rows that mean nothing without the one that a column names. */
const BELONGINGS: readonly Belonging[] = [
  ['observations', 'source_report_id', 'lab_reports'],
  ['user_lab_concept_observations', 'source_report_id', 'lab_reports'],
  ['user_metric_memberships', 'source_report_id', 'lab_reports'],
  ['manual_timeline_medications', 'record_id', 'manual_timeline_records'],
  ['manual_timeline_attachments', 'record_id', 'manual_timeline_records'],
  ['body_signal_entries', 'signal_id', 'custom_body_signals'],
]

/** Results of earlier versions name their report by its own id, also where sync knows it by another one by now. */
const isThere = (whole: RecordSyncTable) =>
  `EXISTS (SELECT 1 FROM ${whole}
    WHERE id = entity_id ${whole === 'lab_reports' ? 'OR server_id = entity_id' : ''})`

/**
 * Who deletes a report deletes the results that their phone knows. Those that another phone wrote meanwhile would
 * stand on the trends for ever. Gives the tables that it has changed, and adds the images that the rows showed.
 */
export async function removeLeftBehind(
  tx: Sql,
  images: { uri: string }[],
): Promise<RecordSyncTable[]> {
  const changed: RecordSyncTable[] = []
  for (const [table, column, whole] of BELONGINGS) {
    const left = await tx.all<{ uri: string | null }>(
      `DELETE FROM ${table} WHERE ${column} IN (
          SELECT entity_id FROM record_sync_shadow
          WHERE entity_type = '${whole}' AND deleted = 1 AND NOT ${isThere(whole)})
        RETURNING ${table === 'manual_timeline_attachments' ? 'image_uri' : 'NULL'} AS uri`,
    )
    if (left.length === 0) continue
    changed.push(table)
    for (const { uri } of left) if (uri) images.push({ uri })
  }
  return changed
}

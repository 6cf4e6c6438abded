import type { Sql } from '@/platform/database.types'
import { withoutCapture } from '@/store/schema/capture-triggers'

const KEYS = {
  lab_reports: { row: 'server_id', entityId: (reportId: string) => reportId },
  local_materials: {
    row: "state <> 'deleted' AND kind || ':' || source_id",
    entityId: (reportId: string) => `lab_report:${reportId}`,
  },
} as const

/**
 * Lets the report, or its paper, show the same image in another file. The service and other phones have nothing to hear
 * of that, but what waits to be sent must name the file that stays. Tells whether the row still showed the former one.
 */
export async function moveReportImage(
  tx: Sql,
  table: keyof typeof KEYS,
  reportId: string,
  from: string,
  to: string,
): Promise<boolean> {
  const { row, entityId } = KEYS[table]
  const id = entityId(reportId)
  const { changes } = await withoutCapture(tx, () =>
    tx.run(`UPDATE ${table} SET image_uri = ? WHERE ${row} = ? AND image_uri = ?`, [to, id, from]),
  )
  if (changes === 0) return false
  for (const column of ['base_json', 'capture_json']) {
    await tx.run(
      `UPDATE record_sync_outbox SET ${column} = json_set(${column}, '$.image_uri', ?1)
        WHERE entity_type = ?2 AND entity_id = ?3 AND ${column} ->> 'image_uri' = ?4`,
      [to, table, id, from],
    )
  }
  await tx.run(
    `UPDATE record_sync_asset_jobs SET payload_json = json_object('uri', ?1)
      WHERE entity_type = ?2 AND entity_id = ?3 AND payload_json ->> 'uri' = ?4`,
    [to, table, id, from],
  )
  return true
}

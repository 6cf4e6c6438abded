import type { Sql } from '@/platform/database.types'
import { newId } from '@/store/ids-and-times'
import type { RecordSyncTable } from '@/store/schema/record-sync-entities'

/**
 * The id itself, or one that begins with it when sync has carried the deletion of its row. Sync never brings
 * such a row back: what is written under its id again stays unknown to the person's other phones, and may
 * even be taken from this one.
 */
export async function findUnspentId(tx: Sql, table: RecordSyncTable, id: string) {
  const deletion = await tx.first(
    `SELECT 1 FROM record_sync_shadow WHERE entity_type = ?1 AND entity_id = ?2 AND deleted = 1
      UNION ALL
      SELECT 1 FROM record_sync_flights
      WHERE body_json ->> 'entityType' = ?1 AND body_json ->> 'entityId' = ?2
        AND body_json ->> 'deleted'`,
    [table, id],
  )
  return deletion ? `${id}:${newId()}` : id
}

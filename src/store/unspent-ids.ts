import type { Sql } from '@/platform/database.types'
import { newId } from '@/store/ids-and-times'
import { idsOf } from '@/store/row-look-up'
import type { RecordSyncTable } from '@/store/schema/record-sync-entities'

/**
 * The id itself, or one that begins with it when sync has carried the deletion of its row. Sync never brings
 * such a row back: what is written under its id again stays unknown to the person's other phones, and may
 * even be taken from this one.
 */
export async function findUnspentId(tx: Sql, table: RecordSyncTable, id: string) {
  const unspent = await findUnspentIds(tx, table, [id])
  return unspent(id)
}

/** The same for many rows. */
export async function findUnspentIds(tx: Sql, table: RecordSyncTable, ids: readonly string[]) {
  const spent = await listSpentIds(tx, table, ids)
  return (id: string) => (spent.has(id) ? `${id}:${newId()}` : id)
}

/** Those of the ids whose deletion sync has carried. */
export async function listSpentIds(tx: Sql, table: RecordSyncTable, ids: readonly string[]) {
  if (ids.length === 0) return new Set<string>()
  const deletions = await tx.all<{ id: string }>(
    `SELECT entity_id AS id FROM record_sync_shadow
      WHERE entity_type = ?1 AND entity_id IN (SELECT value FROM json_each(?2)) AND deleted = 1
      UNION ALL
      SELECT body_json ->> 'entityId' FROM record_sync_flights
      WHERE body_json ->> 'entityType' = ?1
        AND body_json ->> 'entityId' IN (SELECT value FROM json_each(?2))
        AND body_json ->> 'deleted'`,
    [table, JSON.stringify(ids)],
  )
  return new Set(idsOf(deletions))
}

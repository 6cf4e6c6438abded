import type { Sql } from '@/platform/database.types'
import type { RecoveryOptions } from '@/recovery/legacy-row'
import type { Row } from '@/recovery/row-batches'
import { isSyncedTable, recordSyncEntityId } from '@/store/schema/record-sync-entities'
import { listSpentIds } from '@/store/unspent-ids'

const PAPERS: Readonly<Record<string, string>> = {
  lab_reports: 'lab_report',
  medical_records: 'medical_record',
  medical_documents: 'medical_document',
}

/** Tells which rows the person has deleted, by any trace that a deletion leaves. */
export async function findDeleted(
  tx: Sql,
  { deleted }: Pick<RecoveryOptions, 'deleted'>,
  table: string,
  rows: readonly { key: string; row: Row; live?: Row }[],
): Promise<(row: (typeof rows)[number]) => boolean> {
  const receipts = await tx.all<{ id: string }>(
    `SELECT row_key AS id FROM legacy_recovery_rows
      WHERE table_name = ? AND row_key IN (SELECT value FROM json_each(?))
        AND disposition = 'deleted'`,
    [table, JSON.stringify(rows.map(({ key }) => key))],
  )
  const deletedKeys = new Set(receipts.map(({ id }) => id))
  const deletedEntities = await findDeletedEntities(tx, table, rows)
  const deletedPapers = await findDeletedPapers(tx, table, rows)
  const deletedPlans = await findDeletedPlans(tx, table, rows)
  return ({ key, row, live }) =>
    deletedKeys.has(key) ||
    // Before each deletion, and each save of a day, the backup is told that it may come.
    (!live && deleted(table, row)) ||
    deletedEntities.has(entityIdOf(table, row)) ||
    deletedPapers.has(row.server_id || row.id) ||
    (row.auto_generated_from_medical_records === 1 && deletedPlans.has(row.record_date))
}

const entityIdOf = (table: string, row: Row) =>
  isSyncedTable(table) ? recordSyncEntityId(table, row) : ''

async function findDeletedEntities(tx: Sql, table: string, rows: readonly { row: Row }[]) {
  if (!isSyncedTable(table)) return new Set<string>()
  const ids = rows.map(({ row }) => entityIdOf(table, row)).filter(Boolean)
  const spent = await listSpentIds(tx, table, ids)
  const waiting = await tx.all<{ id: string }>(
    `SELECT entity_id AS id FROM record_sync_outbox
      WHERE entity_type = ? AND entity_id IN (SELECT value FROM json_each(?))
        AND operation = 'delete'`,
    [table, JSON.stringify(ids)],
  )
  for (const { id } of waiting) spent.add(id)
  return spent
}

async function findDeletedPapers(tx: Sql, table: string, rows: readonly { row: Row }[]) {
  const kind = PAPERS[table]
  if (!kind) return new Set<unknown>()
  const papers = await tx.all<{ id: string }>(
    `SELECT source_id AS id FROM local_materials
      WHERE kind = ? AND source_id IN (SELECT value FROM json_each(?)) AND state = 'deleted'`,
    [kind, JSON.stringify(rows.map(({ row }) => row.server_id || row.id))],
  )
  return new Set<unknown>(papers.map(({ id }) => id))
}

/** A plan that was made from medical records and deleted isn't made again for that day. */
async function findDeletedPlans(tx: Sql, table: string, rows: readonly { row: Row }[]) {
  if (table !== 'manual_timeline_records') return new Set<unknown>()
  const days = await tx.all<{ day: string }>(
    `SELECT record_date AS day FROM manual_timeline_medication_suppressions
      WHERE record_date IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(rows.map(({ row }) => row.record_date))],
  )
  return new Set<unknown>(days.map(({ day }) => day))
}

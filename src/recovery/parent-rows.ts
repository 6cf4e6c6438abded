import type { Sql, SqlValue } from '@/platform/database.types'
import { findDeleted } from '@/recovery/deleted-rows'
import {
  type LegacyRow,
  leaveUnresolved,
  type Outcome,
  type RecoveryTable,
  settle,
  unsettled,
} from '@/recovery/legacy-row'
import { PARENT_REFERENCES } from '@/recovery/recovered-tables'
import { findRowsBy } from '@/recovery/row-batches'
import { rowKeyOf } from '@/store/legacy-recovery-receipts'

/**
 * Hangs rows that are to be written on the rows of the record that theirs have ended in. One whose parent isn't
 * there is settled with that.
 */
export async function placeUnderParents(tx: Sql, table: RecoveryTable, rows: readonly LegacyRow[]) {
  for (const { column, table: parent, when } of PARENT_REFERENCES[table.name] ?? []) {
    const children = unsettled(rows).filter(
      ({ row }) => row[column] && (!when || row[when.column] === when.is),
    )
    const isReport = parent === 'lab_reports'
    const orphans = isReport ? await placeUnderKnownReports(tx, column, children) : children
    if (orphans.length > 0) await placeUnder(tx, table, parent, column, orphans)
  }
}

/** Results name their report by the id that the service gave it. */
async function placeUnderKnownReports(tx: Sql, column: string, rows: readonly LegacyRow[]) {
  const ids = rows.map(({ row }) => [row[column]!])
  const reports = await findRowsBy(tx, 'lab_reports', ['server_id'], ids, ['id'])
  return rows.filter((row, index) => {
    if (reports[index]) row.isOwned = true
    return !reports[index]
  })
}

const RESULTS: ReadonlySet<string> = new Set([
  'observations',
  'user_lab_concept_observations',
  'manual_metric_entries',
])

async function placeUnder(
  tx: Sql,
  table: RecoveryTable,
  parent: string,
  column: string,
  rows: readonly LegacyRow[],
) {
  const references = rows.map(({ row }) => row[column]!)
  const olderIds = await findOlderIds(table, parent, references)
  const outcomes = await readOutcomes(tx, table, parent, olderIds)
  const ids = olderIds.map((id, index) => {
    const targetKey = outcomes[index]?.targetKey
    return targetKey ? (JSON.parse(targetKey)[0] as SqlValue) : id
  })
  const isReport = parent === 'lab_reports'
  const found = await findRowsBy(
    tx,
    parent,
    ['id'],
    ids.map((id) => [id]),
    isReport ? ['id', 'server_id'] : ['id'],
  )
  const missing = references.flatMap((reference, index) =>
    found[index]
      ? []
      : { key: rowKeyOf(olderIds[index]), row: { id: olderIds[index]!, server_id: reference } },
  )
  const wasDeleted = missing.length > 0 ? await findDeleted(tx, table, parent, missing) : null
  const deletedKeys = new Set(missing.filter((row) => wasDeleted?.(row)).map(({ key }) => key))

  // Where the damage of a record has taken a report, its results still tell on the trends what was measured. The
  // series of a typed-in value may come from another file, or by sync.
  const standsAlone = table.source.setAside !== undefined && RESULTS.has(table.name)
  for (const [index, row] of rows.entries()) {
    const outcome = outcomes[index]
    const live = found[index]
    if (outcome?.disposition === 'deleted' || deletedKeys.has(rowKeyOf(olderIds[index]))) {
      settle(row, 'deleted', null, 'LEGACY_PARENT_DELETED')
    } else if (outcome && isOpen(outcome)) {
      leaveUnresolved(row, 'LEGACY_PARENT_UNRESOLVED')
    } else if (!live) {
      if (!standsAlone) leaveUnresolved(row, 'LEGACY_PARENT_MISSING')
    } else if (outcome?.code === 'LEGACY_EXISTING_PLAN') {
      settle(row, 'user_version', null, 'LEGACY_EXISTING_PLAN_CHILD_PRESERVED')
    } else {
      row.row[column] = live.server_id || live.id!
      if (outcome?.targetKey && !isEverybodys(parent, live.id!)) row.isOwned = true
    }
  }
}

/** Trends are named after what is measured, unless they were made by hand. So they don't tell whose a row is. */
const isEverybodys = (table: string, id: SqlValue) =>
  table.startsWith('user_metric') && !/^(concept-)?(manual-)?metric-/.test(String(id))

/** A parent that only lacks an image takes its children. */
const isOpen = ({ disposition, targetKey, code }: Outcome) =>
  disposition === 'unresolved' && !(targetKey && code?.startsWith('LEGACY_IMAGE_'))

/** The ids of the parents in the older file, where results may name their report by the service's id, too. */
async function findOlderIds(
  { source }: RecoveryTable,
  parent: string,
  references: readonly SqlValue[],
): Promise<SqlValue[]> {
  if (parent !== 'lab_reports') return [...references]
  const ids = references.map((reference) => [reference])
  // A damaged file may not tell; then the id is taken as it stands.
  const reports = await findRowsBy(source.db, parent, ['server_id'], ids, ['id']).catch(() => [])
  return references.map((reference, index) => reports[index]?.id ?? reference)
}

async function readOutcomes(
  tx: Sql,
  { source }: RecoveryTable,
  parent: string,
  ids: readonly SqlValue[],
): Promise<(Outcome | undefined)[]> {
  const keys = ids.map((id) => rowKeyOf(id))
  const receipts = await tx.all<Outcome & { rowKey: string }>(
    `SELECT row_key AS rowKey, disposition, target_key AS targetKey, code FROM legacy_recovery_rows
      WHERE source_id = ? AND table_name = ? AND row_key IN (SELECT value FROM json_each(?))`,
    [source.id, parent, JSON.stringify(keys)],
  )
  const byKey = new Map(receipts.map((receipt) => [receipt.rowKey, receipt]))
  return keys.map((key) => byKey.get(key))
}

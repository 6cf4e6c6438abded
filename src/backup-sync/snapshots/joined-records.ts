import { joinSeparateRows } from '@/backup-sync/records/synced-rows'
import { REFERENCES } from '@/backup-sync/records/twin-rows'
import {
  BACKUP_TABLES,
  type BackupRow,
  type BackupRows,
  type BackupTable,
} from '@/backup-sync/snapshots/snapshot-format'
import type { SqlValue } from '@/platform/database.types'

/** For each table the columns of each of its unique indexes. */
export type UniqueKeys = ReadonlyMap<string, readonly (readonly string[])[]>

const isNamedByOthers = (table: BackupTable) => REFERENCES.some(([, , named]) => named === table)

/** Rows that others name come first: so it is known by then which of them have another id in the copy. */
const TABLES = [
  ...BACKUP_TABLES.filter(isNamedByOthers),
  ...BACKUP_TABLES.filter((table) => !isNamedByOthers(table)),
]

/**
 * Lays what was written on this phone over a copy of the record that it has not seen. Rows of both that stand for
 * the same thing become one, under the id of the copy's; what either side lacks comes from the other.
 */
export function joinRecords(
  copy: BackupRows,
  written: BackupRows,
  uniqueKeys: UniqueKeys,
): BackupRows {
  const joined = { ...copy }
  const newIds = new Map<string, SqlValue>()
  const idKey = (table: string, id: unknown) => `${table} ${String(id)}`

  for (const table of TABLES) {
    if (written[table].length === 0) continue
    const keys = uniqueKeys.get(table) ?? []
    const rows = [...copy[table]]
    const places = new Map(
      rows.flatMap((row, place) => keyTexts(row, keys).map((key) => [key, place])),
    )

    for (const original of written[table]) {
      const row: Record<string, SqlValue> = { ...original }
      for (const [from, column, target] of REFERENCES) {
        if (from === table) row[column] = newIds.get(idKey(target, row[column])) ?? row[column]!
      }
      const place = keyTexts(row, keys).flatMap((key) => places.get(key) ?? [])[0]
      if (place === undefined) {
        rows.push(row)
        continue
      }
      const copied = rows[place]!
      if (copied.id !== row.id) newIds.set(idKey(table, row.id), copied.id!)
      rows[place] = joinRows(table, copied, row, keys.flat())
    }
    joined[table] = rows
  }
  return joined
}

function keyTexts(row: BackupRow, keys: readonly (readonly string[])[]): string[] {
  return keys.flatMap((columns) => {
    const values = columns.map((column) => row[column] ?? null)
    return values.includes(null) ? [] : [JSON.stringify([columns, values])]
  })
}

function joinRows(
  table: BackupTable,
  copied: BackupRow,
  written: BackupRow,
  keyColumns: readonly string[],
): BackupRow {
  // Most rows of a phone that was backed up before.
  if (Object.entries(written).every(([column, value]) => copied[column] === value)) return copied
  // A paper that was deleted here only comes back whole.
  if (written.state === 'deleted') return copied
  const row = { ...joinSeparateRows(table, written, copied) } as Record<string, SqlValue>
  for (const column of keyColumns) {
    if (copied[column] !== undefined) row[column] = copied[column]
  }
  return row
}

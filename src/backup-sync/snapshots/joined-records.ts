import {
  BACKUP_TABLES,
  type BackupRow,
  type BackupRows,
  type BackupTable,
} from '@/backup-sync/snapshots/snapshot-format'
import type { SqlValue } from '@/platform/database.types'
import { applyRecordPatch, makeRecordPatch } from '@/store/record-patch'

/** For each table the columns of each of its unique indexes. */
export type UniqueKeys = ReadonlyMap<string, readonly (readonly string[])[]>

/** Columns that name a row which another phone may know under another id. */
const REFERENCES: Partial<Record<BackupTable, Readonly<Record<string, BackupTable>>>> = {
  metric_display_group_anchors: { group_id: 'metric_display_groups' },
  user_lab_concept_observations: { concept_id: 'user_lab_concepts' },
  user_lab_concept_aliases: { concept_id: 'user_lab_concepts' },
  user_metric_sources: { source_id: 'user_lab_concepts' },
  user_metric_group_members: { group_id: 'user_metric_groups' },
  user_metric_group_series_links: { group_id: 'user_metric_groups' },
  user_metric_memberships: { source_observation_id: 'user_lab_concept_observations' },
}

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

  for (const table of BACKUP_TABLES) {
    if (written[table].length === 0) continue
    const keys = uniqueKeys.get(table) ?? []
    const rows = [...copy[table]]
    const places = new Map(
      rows.flatMap((row, place) => keyTexts(row, keys).map((key) => [key, place])),
    )

    for (const original of written[table]) {
      const row: Record<string, SqlValue> = { ...original }
      for (const [column, target] of Object.entries(REFERENCES[table] ?? {})) {
        row[column] = newIds.get(idKey(target, row[column])) ?? row[column]!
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

/** The later one goes over the other. Without a common past, an empty field is no sign that it was emptied. */
function joinRows(
  table: BackupTable,
  copied: BackupRow,
  written: BackupRow,
  keyColumns: readonly string[],
): BackupRow {
  // A paper that was deleted here only comes back whole.
  if (written.state === 'deleted') return copied
  const isCopyLater = String(copied.updated_at ?? '') > String(written.updated_at ?? '')
  const [later, earlier] = isCopyLater ? [copied, written] : [written, copied]
  const filled = Object.entries(later).filter(([, value]) => !isEmpty(value))
  const patch = makeRecordPatch(table, Object.fromEntries(filled), null)
  const row = { ...applyRecordPatch(earlier, patch) } as Record<string, SqlValue>
  for (const column of keyColumns) {
    if (copied[column] !== undefined) row[column] = copied[column]
  }
  return row
}

const isEmpty = (value: SqlValue) =>
  value === null || value === '' || value === '[]' || value === '{}'

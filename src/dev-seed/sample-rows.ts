import type { Sql, SqlValue } from '@/platform/database.types'

/** A row by the names of its columns; those that it lacks keep their defaults. */
export type SampleRow = Readonly<Record<string, SqlValue>>

/** What becomes of a row that the record holds already. */
type Meeting = 'REPLACE' | 'IGNORE' | 'ABORT'

export async function writeRow(db: Sql, table: string, row: SampleRow, meeting: Meeting = 'ABORT') {
  const columns = Object.keys(row)
  await db.run(
    `INSERT OR ${meeting} INTO ${table} (${columns.join(', ')})
      VALUES (${columns.map(() => '?').join(', ')})`,
    Object.values(row),
  )
}

/** Writes many rows of the same columns at once, and leaves out those that the record holds already. */
export async function writeNewRows(db: Sql, table: string, rows: readonly SampleRow[]) {
  const columns = Object.keys(rows[0] ?? {})
  if (columns.length === 0) return
  await db.run(
    `INSERT OR IGNORE INTO ${table} (${columns.join(', ')})
      SELECT ${columns.map((column) => `value ->> '${column}'`).join(', ')} FROM json_each(?)`,
    [JSON.stringify(rows)],
  )
}

export async function deleteById(db: Sql, table: string, idPrefix: string, column = 'id') {
  await db.run(`DELETE FROM ${table} WHERE ${column} LIKE ?`, [`${idPrefix}%`])
}

/** As laboratories print it, "0.9-1.8"; null unless both bounds are known. */
export function printRange(low: number | null, high: number | null) {
  return low === null || high === null ? null : `${low}-${high}`
}

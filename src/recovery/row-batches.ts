import { checkValues } from '@/platform/database-statement'
import type { Sql, SqlValue } from '@/platform/database.types'
import { isTableDamaged, readRowTest } from '@/recovery/half-read-rows'
import { quote } from '@/store/schema/table-names'

export type Row = Record<string, SqlValue>

export interface TableShape {
  columns: readonly string[]
  /** Those of the primary key, in its order. */
  keyColumns: readonly string[]
}

export async function readTableShape(db: Sql, table: string): Promise<TableShape> {
  const columns = await db.all<{ name: string; pk: number }>(`PRAGMA table_info(${quote(table)})`)
  const keyColumns = columns.filter(({ pk }) => pk > 0).sort((one, other) => one.pk - other.pk)
  return {
    columns: columns.map(({ name }) => name),
    keyColumns: keyColumns.map(({ name }) => name),
  }
}

const ROWS_A_BATCH = 128

/**
 * Reads the rows of a table of an older file, or those with the keys: some at each call, then null. Fails where the
 * table is damaged, once all that can be read before and behind that has been given. A row is given whole or not at
 * all.
 */
export function readLegacyRecoveryBatches(
  db: Sql,
  table: string,
  keyColumns: readonly string[],
  rowKeys: readonly string[] | null,
): () => Promise<Row[] | null> {
  let read = 0
  let [first, last] = [Number.MAX_SAFE_INTEGER, Number.MIN_SAFE_INTEGER]
  let isBackwards = false
  let limit = ROWS_A_BATCH
  let test: ReturnType<typeof readRowTest> | undefined
  let damage: Promise<boolean> | undefined
  let hasLeftOut = false
  const readChosen = async (chosen: readonly string[]) => {
    const keys = chosen.slice(read, read + ROWS_A_BATCH).map((key) => JSON.parse(key))
    read += keys.length
    // Without a key none of them is found again.
    if (keys.length === 0 || keyColumns.length === 0) return null
    const rows = await findRowsBy(db, table, keyColumns, keys)
    return rows.filter((row) => row !== undefined)
  }
  const leaveOutHalfRead = async (rows: readonly Row[]) => {
    const isWhole = await (test ??= readRowTest(db, table))
    const whole: Row[] = []
    for (const row of rows) {
      const cursor = Number(row.__legacy_cursor)
      delete row.__legacy_cursor
      const isSound = cursor > last && cursor < first && isWhole(row)
      // A sound table may hold anything.
      if (!isSound && (await (damage ??= isTableDamaged(db, table)))) {
        hasLeftOut = true
        continue
      }
      if (isBackwards) first = cursor
      else last = cursor
      whole.push(row)
    }
    return whole
  }
  const readNext = async (): Promise<Row[] | null> => {
    try {
      const rows = await db.all<Row>(
        `SELECT rowid AS __legacy_cursor, * FROM ${quote(table)}
          WHERE rowid > ? AND rowid < ? ORDER BY rowid ${isBackwards ? 'DESC' : ''} LIMIT ?`,
        [last, first, limit],
      )
      if (rows.length === 0 && !hasLeftOut) return null
      const whole = await leaveOutHalfRead(rows)
      if (whole.length === 0) throw new Error('LEGACY_TABLE_DAMAGED')
      return whole
    } catch (error) {
      // Closer and closer to the damage, then from the other end.
      if (limit === 1 && isBackwards) throw error
      isBackwards ||= limit === 1
      limit = limit === 1 ? ROWS_A_BATCH : Math.floor(limit / 4) || 1
      return readNext()
    }
  }
  return () => (rowKeys ? readChosen(rowKeys) : readNext())
}

/**
 * For each list of values the first row that has them in the columns, all in one statement: on a phone, it is the
 * number of statements that takes the time.
 */
export async function findRowsBy(
  db: Sql,
  table: string,
  columns: readonly string[],
  lists: readonly (readonly SqlValue[] | null)[],
  wanted: readonly string[] = [],
): Promise<(Row | undefined)[]> {
  const found: (Row | undefined)[] = lists.map(() => undefined)
  const numbered = lists.flatMap((list, at) => (list ? [[at, ...list]] : []))
  if (numbered.length === 0) return found
  const selected = wanted.length > 0 ? wanted.map((name) => `live.${quote(name)}`) : ['live.*']
  const conditions = columns.map(
    (column, index) => `live.${quote(column)} IS wanted.value ->> ${index + 1}`,
  )
  const rows = await db.all<Row>(
    `SELECT wanted.value ->> 0 AS __at, ${selected.join(', ')}
      FROM json_each(?) AS wanted CROSS JOIN ${quote(table)} AS live ON ${conditions.join(' AND ')}`,
    [JSON.stringify(numbered)],
  )
  for (const row of rows) {
    const at = Number(row.__at)
    delete row.__at
    found[at] ??= row
  }
  return found
}

export async function insertRows(
  tx: Sql,
  table: string,
  columns: readonly string[],
  rows: readonly Row[],
  insert = 'INSERT',
) {
  if (rows.length === 0) return
  const values = rows.map((row) => columns.map((column) => row[column]!))
  for (const row of values) checkValues(table, row)
  await tx.run(
    `${insert} INTO ${quote(table)} (${columns.map(quote).join(', ')})
      SELECT ${columns.map((_, index) => `value ->> ${index}`).join(', ')} FROM json_each(?)`,
    [JSON.stringify(values)],
  )
}

import type { Sql, SqlValue } from '@/platform/database.types'
import { quote } from '@/store/schema/table-names'

const TIMES = ['created_at', 'updated_at']
const TIME = /^(\d{4}(-\d\d(-\d\d([T ]\d\d:\d\d(:\d\d(\.\d+)?)?(Z|[+-]\d\d:?\d\d)?)?)?)?)?$/

/**
 * SQLite has no checksums: of a page that was written over in part it gives rows that begin or end with something
 * else, and a wrong number in one of them would look like any other. Resolves to a test for what a whole row has: a
 * key, values of their columns' kinds and, near its end, the times at which it was written.
 */
export async function readRowTest(db: Sql, table: string) {
  const columns = await db.all<{ name: string; type: string; notnull: number; pk: number }>(
    `PRAGMA table_info(${quote(table)})`,
  )
  return (row: Readonly<Record<string, SqlValue>>) =>
    columns.every(({ name, type, notnull, pk }) => {
      const value = row[name]
      if (value === null) return !notnull && !pk
      if (typeof value === 'number') return type !== 'TEXT'
      const isText = typeof value === 'string' && type === 'TEXT' && !value.includes('\0')
      return isText && (!TIMES.includes(name) || TIME.test(value))
    })
}

/** Takes a while for a long table. */
export async function isTableDamaged(db: Sql, table: string) {
  const check = await db
    .first<{ integrity_check: string }>(`PRAGMA integrity_check(${quote(table)})`)
    .catch(() => null)
  return check?.integrity_check !== 'ok'
}

import type { Sql } from '@/platform/database.types'

export async function hasTable(db: Sql, name: string) {
  const table = await db.first("SELECT 1 FROM sqlite_master WHERE type = 'table' AND name = ?", [
    name,
  ])
  return table !== null
}

/** The name of a table or column that comes from a file, as it may stand in SQL. */
export const quote = (name: string) => `"${name.replaceAll('"', '""')}"`

import type { Sql } from '@/platform/database.types'

/** Every text in the columns whose name is like the pattern, in whatever version the tables are. */
export async function readColumnTexts(db: Sql, columnName: string): Promise<string[]> {
  const columns = await db.all<{ tableName: string; columnName: string }>(
    `SELECT m.name AS tableName, c.name AS columnName
     FROM sqlite_master AS m JOIN pragma_table_info(m.name) AS c
     WHERE m.type = 'table' AND c.name LIKE ?`,
    [columnName],
  )
  if (columns.length === 0) return []
  const selects = columns.map(
    (column) => `SELECT "${column.columnName}" AS text FROM "${column.tableName}"`,
  )
  const rows = await db.all<{ text: string }>(
    `SELECT DISTINCT trim(text) AS text FROM (${selects.join(' UNION ALL ')}) WHERE trim(text) <> ''`,
  )
  return rows.map(({ text }) => text)
}

import { isDamage } from '@/platform/database-damage'
import type { Sql } from '@/platform/database.types'

/**
 * Every text in the columns whose name is like the pattern, in whatever version the tables are. Of a damaged file,
 * those that can be read.
 */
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
  try {
    return await readTexts(db, selects.join(' UNION ALL '))
  } catch (error) {
    if (!isDamage(error)) throw error
    const readable = await Promise.all(
      selects.map((select) => readTexts(db, select).catch(() => [])),
    )
    return [...new Set(readable.flat())]
  }
}

async function readTexts(db: Sql, select: string) {
  const rows = await db.all<{ text: string }>(
    `SELECT DISTINCT trim(text) AS text FROM (${select}) WHERE trim(text) <> ''`,
  )
  return rows.map(({ text }) => text)
}

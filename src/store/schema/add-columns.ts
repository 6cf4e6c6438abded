import type { Sql } from '@/platform/database.types'

/**
 * Adds the columns that the table lacks, each given as `name TYPE constraints`, and returns the names
 * of those that are new, so that the caller can fill them for rows that stood there before.
 */
export async function addColumns(db: Sql, table: string, definitions: readonly string[]) {
  const present = await db.all<{ name: string }>(`PRAGMA table_info("${table}")`)
  const names = new Set(present.map((column) => column.name))
  const added: string[] = []
  for (const definition of definitions) {
    const name = definition.slice(0, definition.indexOf(' '))
    if (!names.has(name) && (await addColumn(db, table, definition))) added.push(name)
  }
  return added
}

async function addColumn(db: Sql, table: string, definition: string) {
  try {
    await db.exec(`ALTER TABLE "${table}" ADD COLUMN ${definition}`)
    return true
  } catch (error) {
    if (/duplicate column name/i.test(String(error))) return false
    throw error
  }
}

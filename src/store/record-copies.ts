import { databases } from '@/platform/database'
import type { Database, Sql } from '@/platform/database.types'

/** Whether every row can be read. Indexes aren't compared with their tables, which takes several times longer. */
async function isReadable(db: Sql) {
  const row = await db.first<{ quick_check: string }>('PRAGMA quick_check(1)')
  return row?.quick_check === 'ok'
}

/**
 * Copies a record into the file of that name. Only a record that is whole may take the place of an older copy,
 * which may be the last one that can be read.
 */
export async function copyRecord(record: Database, name: string, damagedCode: string) {
  if (!(await isReadable(record))) throw new Error(damagedCode)
  try {
    await copyOver(record, name)
  } catch (error) {
    if (await withDatabase(name, isReadable).catch(() => false)) throw error
    // A copy that was cut off half-way may not even open.
    await databases.delete(name)
    await copyOver(record, name)
  }
}

const copyOver = (record: Database, name: string) =>
  withDatabase(name, (copy) => record.copyInto(copy))

export async function withDatabase<Result>(name: string, work: (db: Database) => Promise<Result>) {
  const db = await databases.open(name)
  try {
    return await work(db)
  } finally {
    await closeQuietly(db)
  }
}

/** What matters is the outcome of the work on it, which is already known. */
export async function closeQuietly(db: Database) {
  await db.close().catch(() => {})
}

import { readFileSync, writeFileSync } from 'node:fs'
import { withDatabase } from '@/store/record-copies'

/** Writes over part of a closed file; from the first page on, nothing of it can be read. */
export async function damage(name: string, fromPage: number, toPage = fromPage + 1) {
  const path = await withDatabase(name, async (db) => {
    await db.exec('PRAGMA journal_mode = DELETE')
    return (await db.first<{ file: string }>('PRAGMA database_list'))!.file
  })
  const bytes = readFileSync(path)
  bytes.fill(0x5a, fromPage * 4096, toPage * 4096)
  writeFileSync(path, bytes)
}

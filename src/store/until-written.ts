import type { Database } from '@/platform/database.types'
import { getDb } from '@/store/local-db'

/** Reads the record only if something was written to it since the last time; else it gives what it read then. */
export function readUntilWritten<Value>(read: () => Promise<Value>): () => Promise<Value> {
  // With the handle of an account goes what was read through it.
  const kept = new WeakMap<Database, { revision: number; value: Value }>()
  return async () => {
    const db = await getDb()
    const { revision } = db
    const last = kept.get(db)
    if (last?.revision === revision) return last.value
    const value = await read()
    kept.set(db, { revision, value })
    return value
  }
}

import { type AccountSession, captureAccountSession } from '@/store/account-session'
import { getDb } from '@/store/local-db'

/** Reads the record only if something was written to it since the last time; else it gives what it read then. */
export function readUntilWritten<Value>(read: () => Promise<Value>): () => Promise<Value> {
  // With the session of an account goes what was read in it.
  const kept = new WeakMap<AccountSession, { revision: number; value: Value }>()
  return async () => {
    const session = captureAccountSession()
    const { revision } = await getDb()
    const last = kept.get(session)
    if (last?.revision === revision) return last.value
    const value = await read()
    if (captureAccountSession() === session) kept.set(session, { revision, value })
    return value
  }
}

import type { Sql } from '@/platform/database.types'
import { keyValue } from '@/platform/key-value'
import { assertAccountSession, captureAccountSession } from '@/store/account-session'
import { markCloudBackupPreferencesDirty, requestCloudBackupSync } from '@/store/backup-signals'
import { nowISO } from '@/store/ids-and-times'
import { getDb } from '@/store/local-db'
import { changeRecord, changeRecordNow } from '@/store/record-change'
import { runSerializedLocalWrite } from '@/store/write-queue'

/** Settings that follow the person to their other phones. Each is the text of a JSON value. */
type PreferenceKey = 'personal_info' | 'trend_favorites'

/** Null where there is none, and for an account whose record isn't open. */
export async function readSyncPreference(userId: string, key: PreferenceKey) {
  const session = captureAccountSession()
  if (session.userId !== userId) return null
  const db = await getDb()
  assertAccountSession(session)
  const json = await readPreference(db, key)
  assertAccountSession(session)
  return json
}

/** Does nothing for an account whose record isn't open. */
export async function writeSyncPreference(userId: string, key: PreferenceKey, json: string) {
  const session = captureAccountSession()
  if (session.userId !== userId) return
  await changeRecord(session, (tx) => writePreference(tx, key, json))
}

/**
 * Changes a setting in the record and in the copy that lies beside it. Reads and writes in one turn, so that nothing
 * that came between, as from another phone, is lost. A change that gives null leaves everything as it is.
 */
export function changeSyncPreference(
  userId: string,
  key: PreferenceKey,
  keyOfCopy: string,
  change: (stored: string | null) => Promise<string | null>,
) {
  const session = captureAccountSession()
  const isOpen = session.userId === userId
  return runSerializedLocalWrite(async () => {
    if (isOpen) assertAccountSession(session)
    const stored = (await readSyncPreference(userId, key)) ?? (await keyValue.get(keyOfCopy))
    const json = await change(stored)
    if (json === null) return

    if (isOpen) await changeRecordNow(session, (tx) => writePreference(tx, key, json))
    await keyValue.set(keyOfCopy, json)
    markCloudBackupPreferencesDirty(userId)
    requestCloudBackupSync(userId)
  })
}

export async function readPreference(db: Sql, key: PreferenceKey): Promise<string | null> {
  const row = await db.first<{ json: string }>(
    'SELECT value_json AS json FROM record_sync_preferences WHERE preference_key = ?',
    [key],
  )
  return row?.json ?? null
}

/** Leaves a row that says the same already: each write is sent to the other phones. */
export async function writePreference(tx: Sql, key: PreferenceKey, json: string) {
  await tx.run(
    `INSERT INTO record_sync_preferences (preference_key, value_json, updated_at)
      VALUES (?, ?, ?)
      ON CONFLICT (preference_key) DO UPDATE
        SET value_json = excluded.value_json, updated_at = excluded.updated_at
        WHERE value_json <> excluded.value_json`,
    [key, json, nowISO()],
  )
}

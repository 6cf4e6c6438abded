import { service } from '@/account/service.fixture'
import { tokenStorage } from '@/account/token-storage'
import { endCloudBackupRestoreRuntimeBarrier } from '@/backup-sync/restore-barrier'
import { BACKUP_TABLES, hasImageColumn } from '@/backup-sync/snapshots/snapshot-format'
import type { Database } from '@/platform/database.types'
import { resumeLocalMaterialSync } from '@/reports/papers/material-sync'
import { clearCurrentUser, getCurrentUserId, getDb, setCurrentUser } from '@/store/local-db'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

/** A phone that is signed in to an account, with a record of its own. */
export interface Phone {
  userId: string
  email: string
  db: Database
}

export async function startNewPhone(email: string): Promise<Phone> {
  const db = await openNewRecord()
  const phone = { userId: getCurrentUserId()!, email, db }
  await signIn(phone)
  return phone
}

/** Takes another phone into the hand, or the same one after its app was closed. */
export async function openPhone(phone: Phone): Promise<Phone> {
  clearCurrentUser()
  endCloudBackupRestoreRuntimeBarrier(phone.userId)
  setCurrentUser(phone.userId)
  await signIn(phone)
  resumeLocalMaterialSync()
  return { ...phone, db: await getDb() }
}

async function signIn({ email }: Phone) {
  const { accessToken, refreshToken } = service.signIn(email)
  await tokenStorage.save(accessToken, refreshToken)
}

/** What a backup carries of the record, apart from where its images lie. */
export async function readBackedUpRows({ db }: Phone) {
  const rows: Record<string, object[]> = {}
  for (const table of BACKUP_TABLES) {
    const stored = await db.all<object>(`SELECT * FROM ${table} ORDER BY rowid`)
    if (stored.length === 0) continue
    rows[table] = hasImageColumn(table)
      ? stored.map((row) => ({ ...row, image_uri: undefined }))
      : stored
  }
  return rows
}

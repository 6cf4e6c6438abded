import { readCloudBackupRestoreJournal } from '@/backup-sync/restore-barrier'
import { listMedicalDocumentDeletionTombstones } from '@/backup-sync/snapshots/document-tombstones'
import { cloudBackupPendingUploadKey } from '@/backup-sync/snapshots/pending-upload'
import { keyValue } from '@/platform/key-value'
import {
  cloudBackupAssetsAreDirty,
  cloudBackupPreferencesAreDirty,
  type countCloudBackupChanges,
  rememberCloudBackupAssetsClean,
} from '@/store/backup-signals'
import { cloudBackupDeletionIntentKey } from '@/store/deletion-intents'
import { getDb } from '@/store/local-db'

/** How the record stood when a pass read it; whatever came later is still to be sent. */
export interface BackedUpRecord {
  revision: number
  changes: ReturnType<typeof countCloudBackupChanges>
  lostImages: number
}

const backedUp = new Map<string, BackedUpRecord>()

export function rememberCleanVersion(userId: string, record: BackedUpRecord) {
  backedUp.set(userId, record)
  rememberCloudBackupAssetsClean(userId, record.changes)
}

export function forgetCleanVersion(userId: string) {
  backedUp.delete(userId)
}

export function lostImagesOfCleanVersion(userId: string): number {
  return backedUp.get(userId)?.lostImages ?? 0
}

/** Whether the service has the record as it is now, told without reading it. */
export async function canSkipSnapshotRead(userId: string, force: boolean): Promise<boolean> {
  const record = backedUp.get(userId)
  if (force || !record) return false
  if (cloudBackupAssetsAreDirty(userId) || cloudBackupPreferencesAreDirty(userId)) return false
  if ((await getDb()).revision !== record.revision) return false
  if ((await listMedicalDocumentDeletionTombstones(userId)).length > 0) return false
  if (await readCloudBackupRestoreJournal(userId)) return false
  const pending = [cloudBackupDeletionIntentKey(userId), cloudBackupPendingUploadKey(userId)]
  const stored = await Promise.all(pending.map((key) => keyValue.get(key)))
  return stored.every((text) => text === null)
}

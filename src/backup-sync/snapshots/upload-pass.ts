import { runAccountBackgroundTransfer } from '@/account/transfer-queues'
import { isLabRepairCloudBarrierActive } from '@/backup-sync/lab-repair-barrier'
import { readCloudBackupRestoreJournal } from '@/backup-sync/restore-barrier'
import {
  type CloudBackupClientState,
  resultForError,
  storeCloudBackupClientState,
} from '@/backup-sync/snapshots/client-state'
import {
  createCloudBackupApi,
  type EmptyReplacement,
  unlessMissing,
} from '@/backup-sync/snapshots/cloud-backup-api'
import { compareWithCopy } from '@/backup-sync/snapshots/copy-comparison'
import {
  listMedicalDocumentDeletionTombstones,
  removeMedicalDocumentDeletionTombstones,
} from '@/backup-sync/snapshots/document-tombstones'
import { syncLegacy } from '@/backup-sync/snapshots/legacy-upload'
import {
  type CloudBackupLineage,
  readOwnLineage,
  writeLineage,
} from '@/backup-sync/snapshots/lineage'
import { removePendingUpload } from '@/backup-sync/snapshots/pending-upload'
import { readLocalSnapshot } from '@/backup-sync/snapshots/read-snapshot'
import { primaryHealthRowCount } from '@/backup-sync/snapshots/snapshot-format'
import {
  canSkipSnapshotRead,
  lostImagesOfCleanVersion,
  rememberCleanVersion,
} from '@/backup-sync/snapshots/unchanged-record'
import { syncInPieces } from '@/backup-sync/snapshots/upload-in-pieces'
import { type AccountSession, assertAccountSession } from '@/store/account-session'
import { countCloudBackupChanges } from '@/store/backup-signals'
import {
  clearCommittedCloudBackupDeletionIntents,
  getValidEmptyReplacementIntent,
  listCommittedCloudBackupDeletionIntents,
} from '@/store/deletion-intents'
import { getDb } from '@/store/local-db'

/** The service's copy has something that this record lacks. */
export const RESTORE_REQUIRED = 'CLOUD_BACKUP_RESTORE_REQUIRED'

const running = new Map<string, Promise<CloudBackupClientState>>()

/**
 * Brings the service's copy of the record up to date; with `force` also where nothing seems to have changed. For who
 * is in the account's queue already. Failures come back as states.
 */
export async function syncCloudBackupUnqueued(
  userId: string,
  force: boolean,
  session: AccountSession,
): Promise<CloudBackupClientState> {
  assertAccountSession(session, userId)
  if (await isLabRepairCloudBarrierActive(userId)) {
    const paused = { state: 'paused_for_lab_repair', changed: false } as const
    return storeCloudBackupClientState(userId, paused)
  }
  if (await readCloudBackupRestoreJournal(userId)) {
    return storeCloudBackupClientState(userId, restoreRequired)
  }
  const pass =
    running.get(userId) ??
    runPass(userId, force, session)
      .catch(resultForError)
      .then((state) => storeCloudBackupClientState(userId, state))
      .finally(() => running.delete(userId))
  running.set(userId, pass)
  const state = await pass
  if (state.state === 'upload_pending') void goOn(userId, session)
  return state
}

/** Never fails. */
export async function waitForUploadPass(userId: string) {
  await running.get(userId)
}

/** What is left goes with a pass of its own, so that others of the account get their turn between. */
async function goOn(userId: string, session: AccountSession) {
  const next = () => syncCloudBackupUnqueued(userId, false, session)
  await runAccountBackgroundTransfer(userId, next).catch(() => {
    // The account was left.
  })
}

const restoreRequired: CloudBackupClientState = {
  state: 'error',
  changed: false,
  errorCode: RESTORE_REQUIRED,
}

function complete(changed: boolean, lostImages: number): CloudBackupClientState {
  if (lostImages === 0) return { state: 'complete', changed }
  return { state: 'complete', changed, errorCode: 'SYNC_LOCAL_IMAGE_MISSING' }
}

async function runPass(
  userId: string,
  force: boolean,
  session: AccountSession,
): Promise<CloudBackupClientState> {
  if (await canSkipSnapshotRead(userId, force)) {
    return complete(false, lostImagesOfCleanVersion(userId))
  }
  const api = createCloudBackupApi(session)
  const db = await getDb()
  const lineage = await readOwnLineage(userId)
  const changes = countCloudBackupChanges(userId)
  const tombstoneIds = await listMedicalDocumentDeletionTombstones(userId)
  const intentIds = await listCommittedCloudBackupDeletionIntents(userId)
  const snapshot = await readLocalSnapshot(userId)
  const { hash, revision, lostImages } = snapshot
  const rowCount = primaryHealthRowCount(snapshot.payload)

  const status = await unlessMissing(api.statusV2())
  const active = status?.active ?? null
  const intent = rowCount === 0 ? await getValidEmptyReplacementIntent(userId) : null
  const isEmptied = intent !== null
  const record = { userId, snapshot, lineage, rowCount, isEmptied, force }
  const direction = await compareWithCopy(api, record, active)
  if (direction === 'restore') return restoreRequired
  if (direction === 'none') return complete(false, lostImages)

  async function settle(sent?: Pick<CloudBackupLineage, 'protocol' | 'revision'>) {
    if (sent) await writeLineage(db, userId, { ...sent, hash, primaryHealthRowCount: rowCount })
    await removePendingUpload(userId)
    await removeMedicalDocumentDeletionTombstones(userId, tombstoneIds)
    await clearCommittedCloudBackupDeletionIntents(userId, intentIds)
    rememberCleanVersion(userId, { revision, changes, lostImages })
    return complete(sent !== undefined, lostImages)
  }

  const isThere =
    lineage?.protocol === 'v2' && lineage.hash === hash && lineage.revision === active?.revision
  if (isThere && !force) return settle()

  const replacement: EmptyReplacement = intent
    ? {
        destructiveIntentId: intent.intentId,
        destructiveReason: 'user_deleted_all_health_data',
      }
    : {}
  const upload = { userId, session, api, snapshot, replacement, settle }
  return status ? syncInPieces(upload, active?.revision ?? 0) : syncLegacy(upload)
}

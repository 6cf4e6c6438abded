import { runAccountBackgroundTransfer } from '@/account/transfer-queues'
import { isLabRepairCloudBarrierActive } from '@/backup-sync/lab-repair-barrier'
import { isRecordSyncInitialized } from '@/backup-sync/record-sync-device'
import {
  type CloudBackupRestoreJournal,
  isCloudBackupRestoreBarrierActive,
  readCloudBackupRestoreJournal,
} from '@/backup-sync/restore-barrier'
import {
  type CloudBackupClientState,
  getCloudBackupClientState,
  resultForError,
  storeCloudBackupClientState,
} from '@/backup-sync/snapshots/client-state'
import { createCloudBackupApi } from '@/backup-sync/snapshots/cloud-backup-api'
import {
  abandonInstall,
  installStructuredSnapshot,
  resumeInstall,
} from '@/backup-sync/snapshots/install-snapshot'
import { fetchCopy } from '@/backup-sync/snapshots/received-copy'
import {
  readAssetRestore,
  resumeCloudBackupAssetRestore,
} from '@/backup-sync/snapshots/restored-images'
import { RESTORE_REQUIRED, syncCloudBackupUnqueued } from '@/backup-sync/snapshots/upload-pass'
import { clock } from '@/platform/clock'
import {
  type AccountSession,
  assertAccountSession,
  captureAccountSession,
} from '@/store/account-session'
import { requestCloudBackupSync } from '@/store/backup-signals'
import { assertLegacyRecoveryAllowsBackup } from '@/store/legacy-recovery-status'
import { getDb } from '@/store/local-db'

/**
 * Does whatever is due between the record and the service's copy: goes on with a restore, fills a phone that lacks
 * what the copy holds, or brings the copy up to date. With `force` also before the time of the next try.
 */
export function reconcileCloudBackup(
  userId: string,
  force = false,
): Promise<CloudBackupClientState> {
  const session = captureAccountSession()
  return runAccountBackgroundTransfer(userId, async () => {
    assertAccountSession(session, userId)
    await getDb()
    assertLegacyRecoveryAllowsBackup(userId)
    if (await isRecordSyncInitialized()) return { state: 'complete', changed: false }
    return reconcile(userId, force, session).catch((error: unknown) =>
      storeCloudBackupClientState(userId, resultForError(error)),
    )
  })
}

async function reconcile(
  userId: string,
  force: boolean,
  session: AccountSession,
): Promise<CloudBackupClientState> {
  const last = await getCloudBackupClientState(userId)
  if (await isLabRepairCloudBarrierActive(userId)) {
    const paused = { state: 'paused_for_lab_repair', changed: false } as const
    return storeCloudBackupClientState(userId, paused)
  }
  const waitsForTime =
    last?.state === 'retry_scheduled' && Date.parse(last.nextRetryAt ?? '') > clock.now()
  if (waitsForTime && !force) return last

  const journal = await readCloudBackupRestoreJournal(userId)
  if (journal && (await resumeStructuredRestore(session, journal))) return finishRestore(userId)
  if (await readAssetRestore(userId)) return restoreNextImages(userId)

  const pass = await syncCloudBackupUnqueued(userId, false, session)
  if (pass.errorCode !== RESTORE_REQUIRED) return pass
  const copy = await fetchCopy(createCloudBackupApi(session), userId)
  if (!copy) return pass
  await installStructuredSnapshot(session, copy)
  return finishRestore(userId)
}

/** Record sync waits for it, also for its images: from then on nobody would go on with them. */
export async function isRestoreUnfinished(userId: string): Promise<boolean> {
  if (await isCloudBackupRestoreBarrierActive(userId)) return true
  return !(await isRecordSyncInitialized()) && (await readAssetRestore(userId)) !== null
}

/** Gives false when the record is still as it was, and nobody chose what to put in its place. */
async function resumeStructuredRestore(
  session: AccountSession,
  journal: CloudBackupRestoreJournal,
): Promise<boolean> {
  const { userId, snapshotId, replacesRecord } = journal
  if (await resumeInstall(session, journal)) return true
  const api = createCloudBackupApi(session)
  const copy = replacesRecord ? await fetchCopy(api, userId, snapshotId) : null
  if (copy) await installStructuredSnapshot(session, copy, replacesRecord)
  else await abandonInstall(userId)
  return copy !== null
}

/** The rows are there; the images come by themselves. */
export async function finishRestore(userId: string): Promise<CloudBackupClientState> {
  const images = await readAssetRestore(userId)
  if (!images) {
    // What was written on this phone before isn't in the copy yet.
    requestCloudBackupSync(userId)
    return storeCloudBackupClientState(userId, { state: 'complete', changed: true })
  }
  const progress = { completedAssets: 0, totalAssets: images.assets.length }
  const state = { state: 'restore_pending', changed: true, ...progress } as const
  await storeCloudBackupClientState(userId, state)
  void restoreRemainingImages(userId)
  return state
}

async function restoreNextImages(userId: string): Promise<CloudBackupClientState> {
  const state = await resumeCloudBackupAssetRestore(userId)
  if (state.state === 'restore_pending') void restoreRemainingImages(userId)
  // What was written since the restore has waited for the images.
  if (state.state === 'complete') requestCloudBackupSync(userId)
  return state
}

async function restoreRemainingImages(userId: string) {
  let state: CloudBackupClientState
  do {
    if (await isLabRepairCloudBarrierActive(userId)) return
    state = await resumeCloudBackupAssetRestore(userId)
  } while (state.state === 'restore_pending')
  // Also after a failure: whoever plans the passes learns from it when to try again.
  requestCloudBackupSync(userId)
}

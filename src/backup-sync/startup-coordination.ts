import {
  beginStartupSync,
  type PassState,
  reconcileOnDemandSync,
} from '@/backup-sync/on-demand-sync'
import { firstReceipt } from '@/backup-sync/records/first-receipt'
import { isCloudBackupRestoreBarrierActive } from '@/backup-sync/restore-barrier'
import { clock } from '@/platform/clock'
import { getPrimaryHealthRowCount } from '@/store/deletion-intents'
import { isLegacyRecoveryUnderWay } from '@/store/legacy-recovery-status'
import { getCurrentUserId, getDb } from '@/store/local-db'

/** How far the first pass of a sign-in has come when the app may have to decide whether to open. */
export interface StartupCloudBackupOutcome {
  /** In the background nobody waits for it. */
  mode: 'background' | 'settled' | 'timed_out'
  result?: PassState
  /** The end of the pass; never fails. */
  completion: Promise<PassState>
}

export const STARTUP_CLOUD_BACKUP_WAIT_MS = 30_000
const RETRY_AFTER_TIMEOUT_MS = 60_000

const failed = (errorCode: string): PassState => ({ state: 'error', changed: false, errorCode })

/**
 * Starts the first pass over the record. Only an empty record, as a new phone has it, and one that has come in part
 * wait for it: whoever saw these would think that theirs is lost, or write into it.
 */
export async function coordinateStartupCloudBackup(
  userId: string,
  waitMs = STARTUP_CLOUD_BACKUP_WAIT_MS,
): Promise<StartupCloudBackupOutcome> {
  await getDb()
  if (isLegacyRecoveryUnderWay(userId)) {
    const errorCode = 'LEGACY_RECOVERY_INCOMPLETE'
    const state: PassState = { state: 'retry_scheduled', changed: false, errorCode }
    return { mode: 'background', completion: Promise.resolve(state) }
  }
  const isMissing = await lacksRecord(userId).catch(() => null)
  if (isMissing === null) {
    const result = failed('CLOUD_BACKUP_LOCAL_STATE_UNAVAILABLE')
    return { mode: 'settled', result, completion: Promise.resolve(result) }
  }
  const pass = beginStartupSync(userId)
  const completion = (isMissing ? receiveRecord(userId, pass) : pass).catch(() =>
    failed('CLOUD_BACKUP_RECONCILE_FAILED'),
  )
  return isMissing ? waitFor(completion, waitMs) : { mode: 'background', completion }
}

/** For a start that still waits for the record. */
export const retryStartupCloudBackup = (userId: string) =>
  receiveRecord(userId, reconcileOnDemandSync(userId))

async function lacksRecord(userId: string) {
  return (
    (await isCloudBackupRestoreBarrierActive(userId)) ||
    (await firstReceipt.isUnderWay(userId)) ||
    (await getPrimaryHealthRowCount()) === 0
  )
}

async function receiveRecord(userId: string, pass: Promise<PassState>): Promise<PassState> {
  const outcome = await pass
  if (getCurrentUserId() !== userId) return outcome
  if (outcome.state === 'complete' || outcome.state === 'restore_pending') return outcome
  // All of it may be here, and only what this phone had to send has failed: that can wait.
  return (await lacksRecord(userId)) ? outcome : { ...outcome, state: 'upload_pending' }
}

async function waitFor(
  completion: Promise<PassState>,
  waitMs: number,
): Promise<StartupCloudBackupOutcome> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const timeout = new Promise<null>((resolve) => {
    timer = setTimeout(() => resolve(null), waitMs)
  })
  const result = await Promise.race([completion, timeout])
  clearTimeout(timer)
  if (result) return { mode: 'settled', result, completion }
  const tooLong: PassState = {
    state: 'retry_scheduled',
    changed: false,
    errorCode: 'CLOUD_BACKUP_STARTUP_TIMEOUT',
    nextRetryAt: new Date(clock.now() + RETRY_AFTER_TIMEOUT_MS).toISOString(),
  }
  return { mode: 'timed_out', result: tooLong, completion }
}

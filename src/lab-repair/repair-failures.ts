import { isRequestFailure } from '@/account/api-client'
import { collectReportUploads } from '@/lab-repair/manifest-store'
import { sizeOfManifest } from '@/lab-repair/repair-manifest'
import { safeRepairErrorCode, stateFromLocal } from '@/lab-repair/repair-progress'
import {
  getActiveLocalLabHistoryRepairRun,
  isFinished,
  type LocalLabHistoryRepairRun,
  type RepairRunPatch,
} from '@/lab-repair/repair-run-store'
import type { RepairWork } from '@/lab-repair/repair-work'
import { clock } from '@/platform/clock'
import { nowISO } from '@/store/ids-and-times'

const LAB_HISTORY_REPAIR_RETRY_DELAYS_MS = [30_000, 120_000, 300_000]
const SHORTEST_BACKOFF_MS = 5000
const LONGEST_BACKOFF_MS = 300_000
/** So often in a row the reports are held on to while the service can't be reached. */
const BACKOFFS_THAT_HOLD = 4

/** The results are for other reports than the phone has: the service has to see those. */
const MISMATCHES = [
  'LAB_HISTORY_REPAIR_LOCAL_MANIFEST_CHANGED',
  'LAB_HISTORY_REPAIR_RESULT_MANIFEST_INCOMPLETE',
  'LAB_HISTORY_REPAIR_SNAPSHOT_MISSING',
  'LAB_HISTORY_REPAIR_RESULT_ITEMS_INCOMPLETE',
]

/** The service wasn't reached, or can't help for the moment. */
function isTransientRepairFailure(error: unknown) {
  if (!isRequestFailure(error)) return false
  const status = error.response?.status
  return status === undefined || [408, 425, 429].includes(status) || status >= 500
}

/** Whether the run has yet to wait. After the clock was set back, nobody knows how long. */
export function isWaiting({ nextRetryAt, updatedAt }: LocalLabHistoryRepairRun) {
  const now = nowISO()
  return nextRetryAt !== null && nextRetryAt > now && updatedAt <= now
}

/** The reports are held on to only while the run has them at the service. */
export async function showWait(work: RepairWork, run: LocalLabHistoryRepairRun) {
  const state = stateFromLocal(run)
  if (!state.isBlocking) await work.lowerBarrier()
  work.show({ ...state, phase: 'retrying' })
}

/**
 * Decides how the run goes on after a failed pass. Lost connections may be many; of failed attempts to apply the
 * results, and of all other failures, a run survives three each. False when there is no run.
 */
export async function recoverRun(work: RepairWork, error: unknown) {
  const run = await getActiveLocalLabHistoryRepairRun(await work.openRecord())
  if (!run) return false
  // The results are in the record: whatever failed after that is made up for by the next pass.
  if (isFinished(run)) {
    await work.showCompletion()
    return true
  }
  const lastErrorCode = safeRepairErrorCode(error)
  if (isTransientRepairFailure(error)) {
    const backoffMs = SHORTEST_BACKOFF_MS * 2 ** Math.min(work.memory.lostConnections, 6)
    work.memory.lostConnections += 1
    const nextRetryAt = timeAfter(Math.min(LONGEST_BACKOFF_MS, backoffMs))
    // Without network for longer, the person has their trends back, as at a doctor's where there is none.
    const status = work.memory.lostConnections < BACKOFFS_THAT_HOLD ? run.status : 'retry_wait'
    await showWait(work, await work.update(run, { status, nextRetryAt, lastErrorCode }))
    return true
  }

  const isApplying = run.status === 'applying'
  const failures = isApplying ? run.applyAttempts : run.retryCount
  const counted = isApplying ? { applyAttempts: failures + 1 } : { retryCount: failures + 1 }
  const delayMs = LAB_HISTORY_REPAIR_RETRY_DELAYS_MS[failures]
  if (delayMs === undefined) {
    if (run.serverRunId) await work.api.abandon(run.serverRunId).catch(() => {})
    await work.completeLocalRepair(run, run.totalReports, 0)
    return true
  }
  // Sync may have brought the same reports by the second attempt; if not, it won't.
  if (isApplying && failures > 0 && MISMATCHES.includes(lastErrorCode)) {
    // Where the service doesn't, the run waits like any other.
    const isSent = await sendAnew(work, run, { ...counted, lastErrorCode }).catch(() => false)
    if (isSent) return true
  }
  const wait = { status: 'retry_wait', nextRetryAt: timeAfter(delayMs), lastErrorCode } as const
  await showWait(work, await work.update(run, { ...counted, ...wait }))
  return true
}

const timeAfter = (ms: number) => new Date(clock.now() + ms).toISOString()

/** Has the service take the reports as they are now; false where it doesn't. */
async function sendAnew(work: RepairWork, run: LocalLabHistoryRepairRun, changes: RepairRunPatch) {
  if (!run.serverRunId) return false
  const { targetReportIds } = await work.api.status(run.serverRunId)
  const uploads = await collectReportUploads(work.session, targetReportIds)
  const size = sizeOfManifest(uploads)
  const answer = await work.api.retry(run.serverRunId, { forceReupload: true, ...size })
  if (answer.status !== 'uploading_manifest') return false
  const restarted = await work.update(run, {
    ...changes,
    status: 'preparing_local',
    totalReports: 0,
    uploadedReports: 0,
    processedReports: 0,
    manifestHash: null,
  })
  work.show(stateFromLocal(restarted))
  return true
}

import { isLabRepairCloudBarrierActive } from '@/backup-sync/lab-repair-barrier'
import {
  beginLabRepairCloudBarrier,
  endLabRepairCloudBarrier,
} from '@/backup-sync/snapshots/account-backup'
import {
  labHistoryRepairApi,
  type LabHistoryRepairServerRun,
} from '@/lab-repair/lab-history-repair-api'
import { stateFromLocal, stateFromServer } from '@/lab-repair/repair-progress'
import {
  getPendingLabHistoryRepairCompletion,
  type LocalLabHistoryRepairRun,
  type RepairRunPatch,
  type RepairRunStatus,
  updateLocalLabHistoryRepairRun,
} from '@/lab-repair/repair-run-store'
import { clock } from '@/platform/clock'
import { type LabHistoryRepairUiState, publish } from '@/reports/repair-state'
import { type AccountSession, assertAccountSession } from '@/store/account-session'
import { requestCloudBackupSync } from '@/store/backup-signals'
import { nowISO } from '@/store/ids-and-times'
import { getDb } from '@/store/local-db'

/** What is known between the steps. It may be lost at any time. */
export interface RepairMemory {
  /** While nothing is under way, the service is left alone until then, or until the person comes back to the app. */
  restsUntilMs: number
  /** How often in a row the service couldn't be reached. */
  lostConnections: number
  /** Whose offer the service knows to have been seen. */
  offeredCampaignKey: string | null
}

export const newRepairMemory = (): RepairMemory => ({
  restsUntilMs: 0,
  lostConnections: 0,
  offeredCampaignKey: null,
})

const REST_MS = 600_000

/**
 * What the steps of a repair do with the record, the service and the screens. It all belongs to one account:
 * once that is left, each of these ends the step instead.
 */
export function createRepairWork(
  session: AccountSession,
  memory = newRepairMemory(),
  isWanted = () => true,
) {
  const userId = session.userId!

  function assertWanted() {
    assertAccountSession(session)
    if (!isWanted()) throw new Error('LAB_HISTORY_REPAIR_STOPPED')
  }

  async function openRecord() {
    assertWanted()
    const db = await getDb()
    assertWanted()
    return db
  }

  /** Gives the run as it is then. */
  async function update(
    run: LocalLabHistoryRepairRun,
    patch: RepairRunPatch,
  ): Promise<LocalLabHistoryRepairRun> {
    await updateLocalLabHistoryRepairRun(await openRecord(), run.id, patch)
    return { ...run, ...patch }
  }

  function show(state: LabHistoryRepairUiState) {
    assertWanted()
    publish(state)
  }

  /** Lets backup and sync go on, which then send what the repair has changed. */
  async function lowerBarrier() {
    assertWanted()
    if (!(await isLabRepairCloudBarrierActive(userId))) return
    await endLabRepairCloudBarrier(userId)
    requestCloudBackupSync(userId)
  }

  /** Shows the notice of a finished run, unless the person has closed it by now. */
  async function showCompletion() {
    const pending = await getPendingLabHistoryRepairCompletion(await openRecord())
    if (pending) show({ ...stateFromLocal(pending.run), changedItems: pending.changedItems })
  }

  return {
    session,
    userId,
    memory,
    api: labHistoryRepairApi(session),
    assertWanted,
    isResting: () => clock.now() < memory.restsUntilMs,
    rest() {
      memory.restsUntilMs = clock.now() + REST_MS
    },
    openRecord,
    update,
    show,
    showCompletion,
    /** Once this has ended, nothing of the record is sent to other phones or a backup. */
    async raiseBarrier() {
      assertWanted()
      await beginLabRepairCloudBarrier(userId)
      assertWanted()
    },
    lowerBarrier,

    /** Takes over what the service says of the run. */
    async persistServerStatus(run: LocalLabHistoryRepairRun, serverRun: LabHistoryRepairServerRun) {
      const { uploadedReports, processedReports, manifestHash, lastErrorCode } = serverRun
      const updated = await update(run, {
        serverRunId: serverRun.id,
        status: localStatusOf(serverRun),
        uploadedReports,
        processedReports,
        manifestHash,
        lastErrorCode,
        completedAt: serverRun.completedAt,
        nextRetryAt: serverRun.nextRetryAt ?? null,
        supportRetentionExpiresAt: serverRun.supportRetentionExpiresAt ?? null,
        manualRetryCount: serverRun.manualRetryCount,
        campaignKey: serverRun.campaignKey,
        supportState: serverRun.supportState,
      })
      show(stateFromServer(serverRun))
      return updated
    },

    /** Ends a run without putting results into the record. */
    async completeLocalRepair(
      run: LocalLabHistoryRepairRun,
      totalReports: number,
      processedReports = totalReports,
    ) {
      await update(run, {
        serverRunId: run.serverRunId,
        status: 'completed_pending_notice',
        totalReports,
        processedReports,
        completedAt: nowISO(),
        completionAcknowledgedAt: null,
        nextRetryAt: null,
        lastErrorCode: null,
      })
      await lowerBarrier()
      await showCompletion()
    },
  }
}

export type RepairWork = ReturnType<typeof createRepairWork>

export function localStatusOf({
  status,
  processingStage,
}: LabHistoryRepairServerRun): RepairRunStatus {
  if (status === 'closed_unmodified') return 'completed_pending_notice'
  return status === 'processing' && processingStage === 'retry_wait' ? 'retry_wait' : status
}

import { applyResults } from '@/lab-repair/apply-results'
import type {
  LabHistoryRepairActiveStatus,
  LabHistoryRepairServerRun,
} from '@/lab-repair/lab-history-repair-api'
import { getLabHistoryRepairEligibleReportCount } from '@/lab-repair/manifest-store'
import { sendManifest } from '@/lab-repair/manifest-upload'
import { isWaiting, showWait } from '@/lab-repair/repair-failures'
import { stateFromLocal, stateFromServer } from '@/lab-repair/repair-progress'
import {
  createLocalLabHistoryRepairRun,
  getActiveLocalLabHistoryRepairRun,
  getLocalLabHistoryRepairRunOf,
  isFinished,
  type LocalLabHistoryRepairRun,
} from '@/lab-repair/repair-run-store'
import { localStatusOf, type RepairWork } from '@/lab-repair/repair-work'
import { IDLE_LAB_HISTORY_REPAIR_STATE } from '@/reports/repair-state'
import { hasWholeRecordArrived } from '@/store/record-arrival'

/** Does what is due next; most steps leave what follows to the next pass. */
export async function takeNextStep(work: RepairWork): Promise<void> {
  // What a restore or the first sync has yet to bring would be missing in the repair.
  if (!(await hasWholeRecordArrived(work.userId))) return work.lowerBarrier()
  const run = await getActiveLocalLabHistoryRepairRun(await work.openRecord())
  if (!run) return work.isResting() ? undefined : lookForRun(work)
  if (isFinished(run)) return awaitClosing(work, run)
  if (isWaiting(run)) return showWait(work, run)
  if (run.status === 'needs_attention' && work.isResting()) return showStop(work, run)
  if (run.serverRunId) return follow(work, run, await work.api.status(run.serverRunId))
  const { run: serverRun, targetReportIds = [] } = await work.api.active()
  // The answer to its creation may have been lost, or another phone has begun one: there is one at a time.
  if (serverRun) return follow(work, run, serverRun)
  await sendManifest(work, run, targetReportIds)
}

/** A finished run rests until the person has closed its notice, with which the record is free again. */
async function awaitClosing(work: RepairWork, run: LocalLabHistoryRepairRun) {
  await work.update(run, { status: 'completed_pending_notice' })
  await work.lowerBarrier()
  await work.showCompletion()
  const { serverRunId, processedReports } = run
  if (serverRunId && processedReports > 0 && !work.isResting()) {
    await tellService(work, run, () => work.api.ack(serverRunId))
  }
}

/** Notes on the run as long as the service hasn't heard, which is tried again after a rest. */
async function tellService(
  work: RepairWork,
  run: LocalLabHistoryRepairRun,
  tell: () => Promise<unknown>,
) {
  const isTold = await tell().then(
    () => true,
    () => false,
  )
  work.rest()
  await work.update(run, { lastErrorCode: isTold ? null : 'LAB_HISTORY_REPAIR_ACK_PENDING' })
}

async function showStop(work: RepairWork, run: LocalLabHistoryRepairRun) {
  await work.lowerBarrier()
  work.show(stateFromLocal(run))
}

/** Without a run on this phone: there may be one at the service, or an offer. */
async function lookForRun(work: RepairWork) {
  // Backups don't wait for the service's word.
  await work.lowerBarrier()
  const active = await work.api.active()
  const { run: serverRun } = active
  if (!serverRun) return showOffer(work, active)
  const db = await work.openRecord()
  const known = await getLocalLabHistoryRepairRunOf(db, serverRun)
  if (known && ['abandoned', 'completed_acknowledged', 'undone'].includes(known.status)) {
    await tellService(work, known, () => settle(work, known, serverRun))
    return work.show({ ...IDLE_LAB_HISTORY_REPAIR_STATE, availabilityResolved: true })
  }
  const { id: serverRunId, clientRunId, totalReports } = serverRun
  const run =
    known ??
    (await createLocalLabHistoryRepairRun(db, {
      serverRunId,
      clientRunId,
      totalReports,
      status: localStatusOf(serverRun),
    }))
  await follow(work, run, serverRun)
}

/** Tells the service what has become of a run that is over on this phone. */
async function settle(
  { api }: RepairWork,
  { status, processedReports }: LocalLabHistoryRepairRun,
  serverRun: LabHistoryRepairServerRun,
) {
  const isOver = serverRun.status === 'applied' || serverRun.status === 'closed_unmodified'
  if (status === 'abandoned' || (!isOver && processedReports === 0)) {
    return api.abandon(serverRun.id)
  }
  if (!isOver) await api.ack(serverRun.id)
  if (status === 'completed_acknowledged') await api.noticeAck(serverRun.id)
}

async function showOffer(work: RepairWork, offer: LabHistoryRepairActiveStatus) {
  const { memory } = work
  const { campaignKey = null, repairScope = 'all', targetReportIds: targets = [] } = offer
  // Most of the time there is none, and counting goes through the whole record after each change.
  const reports = campaignKey ? await getLabHistoryRepairEligibleReportCount(targets) : 0
  const canStart = (offer.canStartNew ?? offer.enabled ?? false) && reports > 0
  if (canStart && campaignKey !== memory.offeredCampaignKey) {
    memory.offeredCampaignKey = campaignKey
    work.api.recordOfferView(reports).catch(() => {
      // A later pass tells it again.
      if (memory.offeredCampaignKey === campaignKey) memory.offeredCampaignKey = null
    })
  }
  work.rest()
  // The person may have accepted it while the service was asked.
  if (await getActiveLocalLabHistoryRepairRun(await work.openRecord())) return
  work.show({
    ...IDLE_LAB_HISTORY_REPAIR_STATE,
    totalReports: reports,
    isAvailable: canStart && (targets.length === 0 || targets.length === reports),
    availabilityResolved: true,
    campaignKey,
    repairScope,
  })
}

async function follow(
  work: RepairWork,
  run: LocalLabHistoryRepairRun,
  serverRun: LabHistoryRepairServerRun,
) {
  work.memory.restsUntilMs = 0
  await doAsTold(work, run, serverRun)
  work.memory.lostConnections = 0
}

/** Does what the service's word on the run asks for. */
async function doAsTold(
  work: RepairWork,
  run: LocalLabHistoryRepairRun,
  serverRun: LabHistoryRepairServerRun,
): Promise<void> {
  const { status, totalReports, processedReports, targetReportIds = [] } = serverRun
  switch (status) {
    case 'uploading_manifest':
      return sendManifest(work, { ...run, serverRunId: serverRun.id }, targetReportIds)
    case 'queued':
    case 'processing': {
      const rests = serverRun.processingStage === 'retry_wait'
      await (rests ? work.lowerBarrier() : work.raiseBarrier())
      await work.persistServerStatus(run, serverRun)
      return
    }
    case 'ready':
      await work.raiseBarrier()
      await applyResults(work, await work.persistServerStatus(run, serverRun), serverRun)
      return takeNextStep(work)
    case 'failed':
      return acceptPartial(work, await work.persistServerStatus(run, serverRun))
    case 'applied':
    case 'closed_unmodified':
      return work.completeLocalRepair(
        { ...run, serverRunId: serverRun.id },
        totalReports,
        status === 'applied' ? processedReports : 0,
      )
    case 'abandoned':
    case 'superseded':
      await work.update(run, { status, nextRetryAt: null, lastErrorCode: null })
      await work.lowerBarrier()
      return work.show(stateFromServer(serverRun))
  }
}

/** Asks for what a failed run has come to; where that is nothing, the run stops. */
async function acceptPartial(work: RepairWork, run: LocalLabHistoryRepairRun) {
  const serverRun = await work.api.acceptPartial(run.serverRunId!)
  if (serverRun.status === 'ready' || serverRun.status === 'closed_unmodified') {
    return follow(work, run, serverRun)
  }
  work.rest()
  const known = await work.persistServerStatus(run, serverRun)
  await work.update(known, {
    status: 'needs_attention',
    nextRetryAt: null,
    lastErrorCode: serverRun.lastErrorCode ?? 'LAB_HISTORY_REPAIR_FAILED',
  })
  await work.lowerBarrier()
}

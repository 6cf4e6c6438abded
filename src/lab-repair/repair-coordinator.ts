import { labHistoryRepairApi } from '@/lab-repair/lab-history-repair-api'
import { getLabHistoryRepairEligibleReportCount } from '@/lab-repair/manifest-store'
import { recoverRun } from '@/lab-repair/repair-failures'
import { safeRepairErrorCode, stateFromLocal } from '@/lab-repair/repair-progress'
import {
  acknowledgeLabHistoryRepairCompletion,
  createLocalLabHistoryRepairRun,
  getActiveLocalLabHistoryRepairRun,
  getPendingLabHistoryRepairCompletion,
} from '@/lab-repair/repair-run-store'
import { takeNextStep } from '@/lab-repair/repair-steps'
import {
  createRepairWork,
  newRepairMemory,
  type RepairMemory,
  type RepairWork,
} from '@/lab-repair/repair-work'
import { appState } from '@/platform/app-state'
import type { Sql } from '@/platform/database.types'
import { random } from '@/platform/random'
import { shareRuns } from '@/reports/papers/shared-runs'
import { IDLE_LAB_HISTORY_REPAIR_STATE, publish } from '@/reports/repair-state'
import {
  type AccountSession,
  assertAccountSession,
  captureAccountSession,
} from '@/store/account-session'
import { requestCloudBackupSync } from '@/store/backup-signals'
import { getDb } from '@/store/local-db'
import { hasWholeRecordArrived } from '@/store/record-arrival'
import { changeRecord } from '@/store/record-change'

const LAB_HISTORY_REPAIR_REFRESH_INTERVAL_MS = 2500

/** How long a sign-in waits for the service's word at most; without it the offer comes a little later. */
const LONGEST_GATE_MS = 5000

/** The account whose repair is followed. */
interface Binding {
  session: AccountSession
  memory: RepairMemory
  timer: ReturnType<typeof setInterval>
}

let bound: Binding | null = null

/** Follows the repair of the account's lab history until it is stopped. Gives the way to stop. */
export function startLabHistoryRepairCoordinator(userId: string) {
  const session = captureAccountSession()
  assertAccountSession(session, userId)
  if (bound) clearInterval(bound.timer)
  const binding: Binding = {
    session,
    memory: newRepairMemory(),
    timer: setInterval(() => {
      if (appState.isInForeground()) void takePass()
    }, LAB_HISTORY_REPAIR_REFRESH_INTERVAL_MS),
  }
  bound = binding
  void takePass()
  return () => {
    if (bound !== binding) return
    clearInterval(binding.timer)
    bound = null
    publish(IDLE_LAB_HISTORY_REPAIR_STATE)
  }
}

/** For when the person comes back to the app. */
export function refreshLabHistoryRepair() {
  if (bound) bound.memory.restsUntilMs = 0
  return takePass()
}

/** What a pass has left to do when its account is left, it leaves undone. */
const takePass = shareRuns(async (session) => {
  if (bound?.session !== session) return
  const work = createRepairWork(session, bound.memory, () => bound?.session === session)
  try {
    await takeNextStep(work)
  } catch (error) {
    // What can't even be noted is met again by the next pass.
    await recover(work, error).catch(() => {})
  }
})

async function recover(work: RepairWork, error: unknown) {
  // The failure of a pass whose account was left says nothing about the next one.
  work.assertWanted()
  if (await recoverRun(work, error)) return
  work.rest()
  work.show({
    ...IDLE_LAB_HISTORY_REPAIR_STATE,
    availabilityResolved: true,
    lastErrorCode: safeRepairErrorCode(error),
  })
}

const beginRun = shareRuns(async (session) => {
  await assertNoRun(await getDb())
  const { run: serverRun, targetReportIds } = await labHistoryRepairApi(session).active()
  const targets = serverRun?.targetReportIds ?? targetReportIds ?? []
  const totalReports = await getLabHistoryRepairEligibleReportCount(targets)
  if (targets.length > 0 && totalReports !== targets.length) {
    throw new Error('LAB_HISTORY_REPAIR_TARGET_REPORTS_MISSING')
  }
  if (totalReports === 0) throw new Error('LAB_HISTORY_REPAIR_NO_REPORTS')
  const run = await changeRecord(session, async (tx) => {
    await assertNoRun(tx)
    return createLocalLabHistoryRepairRun(tx, { clientRunId: random.uuid(), totalReports })
  })
  assertAccountSession(session)
  publish(stateFromLocal(run))
  void takePass()
})

/** Begins the repair that the person has agreed to. A second press joins the first. */
export async function startLabHistoryRepair(userId: string) {
  assertAccountSession(captureAccountSession(), userId)
  await beginRun()
}

async function assertNoRun(db: Sql) {
  if (await getActiveLocalLabHistoryRepairRun(db)) {
    throw new Error('LAB_HISTORY_REPAIR_ALREADY_ACTIVE')
  }
}

/** Whether a repair of all reports is offered, which comes before anything else after signing in. */
export async function hasMandatoryInitialLabHistoryRepair() {
  const session = captureAccountSession()
  // The rest of the record comes only once the person is past the gate.
  if (!session.userId || !(await hasWholeRecordArrived(session.userId))) return false
  const offer = await labHistoryRepairApi(session).active(LONGEST_GATE_MS)
  const { canStartNew, campaignKey, repairScope, run, targetReportIds: targets = [] } = offer
  if (!canStartNew || !campaignKey || repairScope !== 'all' || run) return false
  const reports = await getLabHistoryRepairEligibleReportCount(targets)
  return reports > 0 && (targets.length === 0 || targets.length === reports)
}

/** Closes the notice of a finished repair. */
export async function acknowledgeLabHistoryRepairNotice(userId: string) {
  const session = captureAccountSession()
  assertAccountSession(session, userId)
  const db = await getDb()
  const pending = await getPendingLabHistoryRepairCompletion(db)
  assertAccountSession(session)
  if (!pending) return
  await acknowledgeLabHistoryRepairCompletion(db, pending.run.id)
  assertAccountSession(session)
  publish(IDLE_LAB_HISTORY_REPAIR_STATE)
  // There may be an offer for the reports that stayed as they were.
  if (bound) bound.memory.restsUntilMs = 0
  requestCloudBackupSync(userId)
  const { serverRunId } = pending.run
  // What isn't heard now is told by a later pass, for the service goes on telling of the run.
  if (serverRunId)
    void labHistoryRepairApi(session)
      .noticeAck(serverRunId)
      .catch(() => {})
}

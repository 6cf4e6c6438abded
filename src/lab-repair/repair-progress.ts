/*
 * Translates a repair run into the one state that the screens read, either from the service's
 * answer or from the row stored on the phone. Both ways start from the idle state and override
 * what the status calls for, so a member that is not set keeps its idle value. `isBlocking` marks
 * the phases in which the repair is at work, and is lifted while a run waits or has stopped.
 * `safeRepairErrorCode` stands apart and reduces any thrown value to a short code.
 */
import { isRequestFailure } from '@/account/api-client'
import type { LabHistoryRepairServerRun } from '@/lab-repair/lab-history-repair-api'
import type { LocalLabHistoryRepairRun, RepairRunStatus } from '@/lab-repair/repair-run-store'
import {
  IDLE_LAB_HISTORY_REPAIR_STATE,
  type LabHistoryRepairUiState,
  type RepairPhase,
} from '@/reports/repair-state'

/** What the screens show while the service has the word. */
export function stateFromServer(run: LabHistoryRepairServerRun): LabHistoryRepairUiState {
  const { status, processingStage, totalReports, processedReports } = run
  const repairScope = run.repairScope ?? 'all'
  const supportState = run.supportState ?? 'none'
  // The base for the statuses before the end. It blocks by default, so a case that only waits or
  // has failed must set `isBlocking` to false itself.
  const underWay: LabHistoryRepairUiState = {
    ...IDLE_LAB_HISTORY_REPAIR_STATE,
    repairId: run.id,
    totalReports,
    processingStage,
    processedBatches: run.processedBatches,
    totalBatches: run.totalBatches,
    isBlocking: true,
    isPersistent: true,
    isAvailable: true,
    availabilityResolved: true,
    campaignKey: run.campaignKey ?? null,
    repairScope,
    supportState,
    supportRetentionExpiresAt: run.supportRetentionExpiresAt ?? null,
  }
  // Holds for queued, processing and ready runs. While the manifest is uploading, 'requested' is
  // the state that allows withdrawing instead.
  const canWithdrawSupport = supportState === 'processing'
  switch (status) {
    case 'uploading_manifest':
      return {
        ...underWay,
        phase: 'preparing',
        currentReports: run.uploadedReports,
        canWithdrawSupport: supportState === 'requested',
      }
    case 'queued':
      return { ...underWay, phase: 'queued', canWithdrawSupport }
    case 'processing':
    case 'ready': {
      const preservedReports = run.preservedReports ?? 0
      const working = {
        ...underWay,
        currentReports: processedReports,
        preservedReports,
        canWithdrawSupport,
      }
      // Comes before the look at the stage, so a ready run shows as applying whatever stage it
      // still carries.
      if (status === 'ready') return { ...working, phase: 'applying' }
      // The error code and the retry time are passed on only for a waiting run; during plain
      // processing they keep their idle values.
      if (processingStage !== 'retry_wait') return { ...working, phase: 'processing' }
      return {
        ...working,
        phase: 'retrying',
        isBlocking: false,
        lastErrorCode: run.lastErrorCode,
        nextRetryAt: run.nextRetryAt ?? null,
        automaticRetryRound: run.automaticRetryRound ?? 0,
      }
    }
    // Reports not processed count as preserved: 5 in total with 2 processed leaves 3. `Math.max`
    // keeps the number from going below zero if the counts disagree.
    case 'failed':
      return {
        ...underWay,
        phase: 'failed',
        currentReports: processedReports,
        isBlocking: false,
        preservedReports: Math.max(0, totalReports - processedReports),
        lastErrorCode: run.lastErrorCode,
      }
    // Nothing is left to show, but `availabilityResolved` tells this apart from a state in which
    // the answer is still awaited.
    case 'abandoned':
    case 'superseded':
      return { ...IDLE_LAB_HISTORY_REPAIR_STATE, availabilityResolved: true }
    // No report was changed, so the total is also the preserved count. The notice is still
    // pending.
    case 'closed_unmodified':
      return {
        ...IDLE_LAB_HISTORY_REPAIR_STATE,
        phase: 'completed',
        repairId: run.id,
        totalReports,
        preservedReports: totalReports,
        completionPending: true,
        isAvailable: true,
        availabilityResolved: true,
        repairScope,
      }
    // 'applied' ends up here: completed, but without counts and without a pending notice.
    default:
      return {
        ...IDLE_LAB_HISTORY_REPAIR_STATE,
        phase: 'completed',
        repairId: run.id,
        isAvailable: true,
        repairScope,
      }
  }
}

/** Those that hold the reports. */
const WORKING_PHASES: Partial<Record<RepairRunStatus, RepairPhase>> = {
  preparing_local: 'preparing',
  uploading_manifest: 'preparing',
  queued: 'queued',
  processing: 'processing',
  ready: 'applying',
  applying: 'applying',
}

/** What the screens show of a run as the phone knows it. */
export function stateFromLocal(run: LocalLabHistoryRepairRun): LabHistoryRepairUiState {
  const { status, totalReports, processedReports, uploadedReports, supportState } = run
  // Starts out as completed, which the statuses below override. Until a report has been processed,
  // the uploaded ones are counted: 4 uploaded and 0 processed shows 4.
  const state: LabHistoryRepairUiState = {
    ...IDLE_LAB_HISTORY_REPAIR_STATE,
    phase: 'completed',
    repairId: run.serverRunId ?? run.id,
    currentReports: processedReports > 0 ? processedReports : uploadedReports,
    totalReports,
    isAvailable: true,
    isPersistent: true,
    availabilityResolved: true,
    preservedReports: Math.max(0, totalReports - processedReports),
    supportState,
    supportRetentionExpiresAt: run.supportRetentionExpiresAt,
    lastErrorCode: run.lastErrorCode,
    nextRetryAt: run.nextRetryAt,
  }
  // Has to come before the switch, whose default would show a working run as completed.
  const workingPhase = WORKING_PHASES[status]
  if (workingPhase) return { ...state, phase: workingPhase, isBlocking: true }
  switch (status) {
    case 'retry_wait':
      // Keeps the round between 1 and 3: a first wait with a count of 0 shows as 1, and a count of
      // 5 as 3.
      return {
        ...state,
        phase: 'retrying',
        automaticRetryRound: Math.min(3, Math.max(1, run.retryCount)),
      }
    case 'needs_attention':
    case 'failed': {
      // Both statuses are treated alike; what decides the phase is whether support has been asked
      // for or is at work.
      const isSupported = supportState === 'requested' || supportState === 'processing'
      return { ...state, phase: isSupported ? 'failed' : 'needs_attention' }
    }
    // Takes the processed count as it is, since falling back to the uploaded one would claim
    // finished reports where there are none.
    case 'completed_pending_notice':
      return {
        ...state,
        currentReports: processedReports,
        isPersistent: false,
        completionPending: true,
      }
    // Runs that are over, such as undone or superseded ones, stay completed but do not persist on
    // the screens.
    default:
      return { ...state, isPersistent: false }
  }
}

/**
 * Spaces, lower-case letters and punctuation rule out ordinary sentences, and the length is
 * limited to between 3 and 80 characters.
 */
const isCode = (text: unknown): text is string =>
  typeof text === 'string' && /^[A-Z0-9_]{3,80}$/.test(text)

/** What may be stored and shown of a failure: its code, without any text from outside. */
export function safeRepairErrorCode(error: unknown): string {
  // Goes from the most exact to the least: the code of the answer, then its HTTP status, then no
  // answer at all.
  if (isRequestFailure(error)) {
    if (isCode(error.code)) return error.code
    if (error.response) return `LAB_HISTORY_REPAIR_HTTP_${error.response.status}`
    return 'LAB_HISTORY_REPAIR_NETWORK_UNAVAILABLE'
  }
  // Errors may carry details after a colon. Only the part before it is tested, so 'SOME_CODE:
  // details' gives 'SOME_CODE'; a message that doesn't begin with a code becomes the general local
  // failure.
  const code = error instanceof Error ? error.message.split(':')[0] : null
  return isCode(code) ? code : 'LAB_HISTORY_REPAIR_LOCAL_FAILURE'
}

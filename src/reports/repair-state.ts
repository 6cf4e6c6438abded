import { useSyncExternalStore } from 'react'
import { createObservableState } from '@/ui/observable-state'

export type RepairPhase =
  | 'idle'
  | 'preparing'
  | 'queued'
  | 'processing'
  | 'retrying'
  | 'applying'
  | 'failed'
  | 'needs_attention'
  | 'completed'

/** Where the repair of earlier lab reports stands for the signed-in account. */
export interface LabHistoryRepairUiState {
  phase: RepairPhase
  repairId: string | null
  currentReports: number
  /** Reports of the run, or those that one could take while none runs. */
  totalReports: number
  processingStage: string
  processedBatches: number
  totalBatches: number
  /** The repair holds the reports: the Metrics and Upload tabs and the backup controls rest. */
  isBlocking: boolean
  /** A run is under way or waiting; its card stays in view. */
  isPersistent: boolean
  isAvailable: boolean
  /** The state reflects an answer about the repair, not the lack of one. */
  availabilityResolved: boolean
  campaignKey: string | null
  repairScope: 'all' | 'preserved'
  canRetry: boolean
  canApplyPartial: boolean
  preservedReports: number
  canRequestSupport: boolean
  canWithdrawSupport: boolean
  supportState: string
  supportRetentionExpiresAt: string | null
  canUndo: boolean
  completionPending: boolean
  changedItems: number
  lastErrorCode: string | null
  nextRetryAt: string | null
  automaticRetryRound: number
}

export const IDLE_LAB_HISTORY_REPAIR_STATE: LabHistoryRepairUiState = {
  phase: 'idle',
  repairId: null,
  currentReports: 0,
  totalReports: 0,
  processingStage: 'queued',
  processedBatches: 0,
  totalBatches: 0,
  isBlocking: false,
  isPersistent: false,
  isAvailable: false,
  availabilityResolved: false,
  campaignKey: null,
  repairScope: 'all',
  canRetry: false,
  canApplyPartial: false,
  preservedReports: 0,
  canRequestSupport: false,
  canWithdrawSupport: false,
  supportState: 'none',
  supportRetentionExpiresAt: null,
  canUndo: false,
  completionPending: false,
  changedItems: 0,
  lastErrorCode: null,
  nextRetryAt: null,
  automaticRetryRound: 0,
}

const published = createObservableState(IDLE_LAB_HISTORY_REPAIR_STATE)

export const publish = published.setState
export const getLabHistoryRepairUiState = published.getState
export const subscribeLabHistoryRepair = published.subscribe

export function useLabHistoryRepair(): LabHistoryRepairUiState {
  return useSyncExternalStore(subscribeLabHistoryRepair, getLabHistoryRepairUiState)
}

/** The person can have their reports looked at again, and hasn't begun it. */
export function isRepairOffered(state: LabHistoryRepairUiState) {
  const { phase, isAvailable, campaignKey, canUndo, totalReports } = state
  return phase === 'idle' && isAvailable && !!campaignKey && !canUndo && totalReports > 0
}

/** Whether a card about the repair stands over the tabs, which make room for it. */
export function hasRepairCard(state: LabHistoryRepairUiState) {
  return isRepairOffered(state) || (state.isPersistent && !state.completionPending)
}

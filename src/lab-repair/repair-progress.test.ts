/*
 * Checks how a run turns into the state that the screens show, once from the service's view and
 * once from the phone's, and how failures are cut down to codes. The tables lay a few changed
 * members over one base run and compare only the members named in a row. The base counts differ
 * from each other on purpose of the check: a row that mixed up uploaded, processed and total
 * reports would fail.
 */
import { expect, test } from 'vitest'
import { RequestFailure } from '@/account/api-client'
import type { LabHistoryRepairServerRun } from '@/lab-repair/lab-history-repair-api'
import { safeRepairErrorCode, stateFromLocal, stateFromServer } from '@/lab-repair/repair-progress'
import type { LocalLabHistoryRepairRun } from '@/lab-repair/repair-run-store'

/**
 * The error code and retry time are present in every case, so the plain 'processing' row can show
 * that they are held back: it expects null although the run says 'BUSY'.
 */
const serverRun = {
  id: 'run',
  uploadedReports: 3,
  processedReports: 2,
  totalReports: 5,
  lastErrorCode: 'BUSY',
  nextRetryAt: '2026-01-05T08:00:00.000Z',
} as LabHistoryRepairServerRun

// Uploading counts the 3 uploaded reports, while 'ready' counts the 2 processed ones. A failed run
// preserves 5 - 2 = 3 reports, and one closed unmodified preserves all 5.
test.each([
  [{ status: 'uploading_manifest' }, 'preparing', { isBlocking: true, currentReports: 3 }],
  [{ status: 'queued' }, 'queued', { isBlocking: true, currentReports: 0 }],
  [{ status: 'processing' }, 'processing', { isBlocking: true, lastErrorCode: null }],
  [
    { status: 'processing', processingStage: 'retry_wait', automaticRetryRound: 2 },
    'retrying',
    { isBlocking: false, automaticRetryRound: 2, nextRetryAt: serverRun.nextRetryAt },
  ],
  [{ status: 'ready' }, 'applying', { isBlocking: true, currentReports: 2 }],
  [{ status: 'failed' }, 'failed', { isBlocking: false, isPersistent: true, preservedReports: 3 }],
  [{ status: 'closed_unmodified' }, 'completed', { completionPending: true, preservedReports: 5 }],
  [{ status: 'superseded' }, 'idle', { isAvailable: false, availabilityResolved: true }],
  [{ status: 'applied' }, 'completed', { isPersistent: false, completionPending: false }],
] as const)('the service says %o: %s', (changes, phase, expected) => {
  expect(stateFromServer({ ...serverRun, ...changes })).toMatchObject({ phase, ...expected })
})

const localRun = {
  id: 'local',
  serverRunId: null,
  totalReports: 5,
  uploadedReports: 4,
  processedReports: 0,
  retryCount: 0,
  supportState: 'none',
} as LocalLabHistoryRepairRun

// The retry round is kept between 1 and 3, so a count of 0 shows as 1 and a count of 5 as 3. The
// finished run shows 0 current reports, not the 4 uploaded ones, and so preserves all 5.
test.each([
  [{ status: 'preparing_local' }, 'preparing', { isBlocking: true, currentReports: 4 }],
  [{ status: 'applying' }, 'applying', { isBlocking: true }],
  [{ status: 'retry_wait' }, 'retrying', { isBlocking: false, automaticRetryRound: 1 }],
  [{ status: 'retry_wait', retryCount: 5 }, 'retrying', { automaticRetryRound: 3 }],
  [{ status: 'needs_attention' }, 'needs_attention', { isBlocking: false, isPersistent: true }],
  [{ status: 'needs_attention', supportState: 'requested' }, 'failed', { isBlocking: false }],
  [
    { status: 'completed_pending_notice' },
    'completed',
    { completionPending: true, currentReports: 0, preservedReports: 5 },
  ],
  [{ status: 'undone' }, 'completed', { isPersistent: false, completionPending: false }],
] as const)('the phone knows %o: %s', (changes, phase, expected) => {
  expect(stateFromLocal({ ...localRun, ...changes })).toMatchObject({ phase, ...expected })
})

test('a failure is told by a code, never by a text from outside', () => {
  const refusal = (status: number, data: unknown) =>
    new RequestFailure('', { method: 'GET', url: '', timeout: 0 }, { status, data, headers: {} })
  // 'NO' is too short for a code, so the HTTP status takes its place. The failure without a
  // response counts as a lost network. What follows the colon is cut off, and both the lower-case
  // message and the bare string end as a local failure.
  const codes = [
    refusal(409, { code: 'RUN_CLOSED' }),
    refusal(409, { code: 'NO' }),
    new RequestFailure('', { method: 'GET', url: '', timeout: 0 }),
    new Error('LAB_HISTORY_REPAIR_NO_REPORTS: Ana'),
    new Error('no such table'),
    'text',
  ].map(safeRepairErrorCode)
  expect(codes).toEqual([
    'RUN_CLOSED',
    'LAB_HISTORY_REPAIR_HTTP_409',
    'LAB_HISTORY_REPAIR_NETWORK_UNAVAILABLE',
    'LAB_HISTORY_REPAIR_NO_REPORTS',
    'LAB_HISTORY_REPAIR_LOCAL_FAILURE',
    'LAB_HISTORY_REPAIR_LOCAL_FAILURE',
  ])
})

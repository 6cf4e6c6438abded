/*
 * Tests the stored repair runs against a newly opened record: which older run a later one
 * supersedes, which run is active, and how long a repair can be undone. The clock is stopped, and
 * `addRun` moves it on after each run, since the order of runs rests on when they started.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import {
  createLocalLabHistoryRepairRun,
  getActiveLocalLabHistoryRepairRun,
  getLocalLabHistoryRepairRun,
  getUndoableLabHistoryRepair,
  labHistoryRepairUndoCutoffISO,
  type RepairRunPatch,
  updateLocalLabHistoryRepairRun,
} from '@/lab-repair/repair-run-store'
import { passTime, runClock, stopClock } from '@/platform/clock.node'
import type { Database } from '@/platform/database.types'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

let db: Database

beforeEach(async () => {
  stopClock('2026-03-10T10:00:00Z')
  db = await openNewRecord()
})
afterEach(runClock)

async function addRun(clientRunId: string, patch: RepairRunPatch) {
  // Creating a run stores only a few members, so the others, such as the manifest hash, have to be
  // written by an update.
  const { id } = await createLocalLabHistoryRepairRun(db, { clientRunId })
  await updateLocalLabHistoryRepairRun(db, id, patch)
  // Gives the next run a later start; with equal times neither would count as newer.
  passTime(1000)
  return id
}

// An older run without a hash gives way to any later one, but a later run without a hash never
// matches a known hash, as NULL equals nothing in SQL.
test.each([
  ['of the same reports', 'retry_wait', 'same', 'same', 'completed_acknowledged', 'superseded'],
  ['of other reports', 'retry_wait', 'same', 'other', 'completed_acknowledged', 'retry_wait'],
  ['of unknown reports', 'retry_wait', 'same', null, 'completed_acknowledged', 'retry_wait'],
  ['with any reports', 'failed', null, 'other', 'ready', 'superseded'],
  ['that is not as far', 'needs_attention', null, 'other', 'processing', 'needs_attention'],
] as const)(
  'an older run beside a later one %s',
  async (_, status, manifestHash, laterHash, laterStatus, expected) => {
    const nextRetryAt = '2026-03-11T10:00:00.000Z'
    const id = await addRun('older', { status, manifestHash, nextRetryAt })
    await addRun('later', { status: laterStatus, manifestHash: laterHash })
    // Called for its side effect: looking for the active run is what marks others as superseded.
    await getActiveLocalLabHistoryRepairRun(db)
    expect(await getLocalLabHistoryRepairRun(db, id)).toMatchObject({
      status: expected,
      nextRetryAt: expected === 'superseded' ? null : nextRetryAt,
    })
  },
)

test('the latest run that is not over is the active one', async () => {
  expect(await getActiveLocalLabHistoryRepairRun(db)).toBeNull()
  await addRun('first', { status: 'processing' })
  await addRun('second', { status: 'queued' })
  await addRun('third', { status: 'abandoned' })
  expect(await getActiveLocalLabHistoryRepairRun(db)).toMatchObject({ clientRunId: 'second' })
})

test('a repair that changed something can be undone for 30 days', async () => {
  const id = await addRun('run', {
    status: 'completed_acknowledged',
    completedAt: labHistoryRepairUndoCutoffISO(),
  })
  // Takes back the second that `addRun` let pass, so the completion lies exactly on the cutoff,
  // which still counts. One millisecond later it no longer does.
  stopClock('2026-03-10T10:00:00Z')
  // The run is recent enough, but without a journal row it changed nothing.
  expect(await getUndoableLabHistoryRepair(db)).toBeNull()
  await db.run(
    "INSERT INTO lab_history_repair_journal VALUES ('change', ?, 'report', 'line', '', '', '')",
    [id],
  )
  expect(await getUndoableLabHistoryRepair(db)).toMatchObject({ id })
  passTime(1)
  expect(await getUndoableLabHistoryRepair(db)).toBeNull()
})

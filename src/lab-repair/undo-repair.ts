import {
  getUndoableLabHistoryRepair,
  updateLocalLabHistoryRepairRun,
} from '@/lab-repair/repair-run-store'
import { createRepairWork } from '@/lab-repair/repair-work'
import { repairJournalStateMatches, restoreLine } from '@/lab-repair/repaired-lines'
import {
  changeSoundly,
  readSnapshot,
  regroupResults,
  rewriteReport,
} from '@/lab-repair/rewritten-reports'
import type { Sql } from '@/platform/database.types'
import { assertLabHistoryRepairMutationAllowed } from '@/reports/repair-guard'
import { IDLE_LAB_HISTORY_REPAIR_STATE } from '@/reports/repair-state'
import { assertAccountSession, captureAccountSession } from '@/store/account-session'
import { publishRecordSyncChanges } from '@/store/backup-signals'
import { nowISO } from '@/store/ids-and-times'
import { changeRecord } from '@/store/record-change'
import { findRows } from '@/store/row-look-up'

/** Takes back what the last repair changed and nobody has changed since. Resolves to the number of lines. */
export async function undoLastLabHistoryRepair(userId: string) {
  const session = captureAccountSession()
  assertAccountSession(session, userId)
  await assertLabHistoryRepairMutationAllowed()
  const work = createRepairWork(session)
  await work.raiseBarrier()
  const restored = await changeRecord(session, (tx) =>
    changeSoundly(tx, () => restoreReports(tx)),
  ).finally(work.lowerBarrier)
  publishRecordSyncChanges(userId)
  work.show({ ...IDLE_LAB_HISTORY_REPAIR_STATE, isAvailable: true })
  return restored
}

interface JournalRow {
  reportId: string
  lineId: string
  before: string
  after: string
}

async function restoreReports(tx: Sql) {
  const run = await getUndoableLabHistoryRepair(tx)
  if (!run) throw new Error('LAB_HISTORY_REPAIR_NOTHING_TO_UNDO')
  const journal = await tx.all<JournalRow>(
    `SELECT report_id AS reportId, item_key AS lineId, before_json AS before, after_json AS after
      FROM lab_history_repair_journal WHERE run_id = ?`,
    [run.id],
  )
  let restoredLines = 0
  for (const reportId of new Set(journal.map((change) => change.reportId))) {
    const changes = new Map(
      findRows(journal, 'reportId', reportId).map((change) => [change.lineId, change]),
    )
    const snapshot = await readSnapshot(tx, reportId)
    if (!snapshot) continue
    const changedItemIds: string[] = []
    const lines = snapshot.items.map((line) => {
      const change = changes.get(line.id)
      if (!change || !repairJournalStateMatches(line, change.after)) return line
      changedItemIds.push(line.id)
      return restoreLine(line, change.before)
    })
    await rewriteReport(tx, snapshot, reportId, lines, { changedItemIds })
    restoredLines += changedItemIds.length
  }
  await regroupResults(tx)
  await updateLocalLabHistoryRepairRun(tx, run.id, { status: 'undone', undoneAt: nowISO() })
  return restoredLines
}

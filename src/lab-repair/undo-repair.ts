import {
  getUndoableLabHistoryRepair,
  updateLocalLabHistoryRepairRun,
} from '@/lab-repair/repair-run-store'
import { createRepairWork } from '@/lab-repair/repair-work'
import { isPlacedAnew, repairJournalStateMatches, restoreLine } from '@/lab-repair/repaired-lines'
import { changeSoundly, regroupResults, rewriteReport } from '@/lab-repair/rewritten-reports'
import type { Sql } from '@/platform/database.types'
import { assertLabHistoryRepairMutationAllowed } from '@/reports/repair-guard'
import { IDLE_LAB_HISTORY_REPAIR_STATE } from '@/reports/repair-state'
import { readSavedSnapshot } from '@/results/saved-report-lines'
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
  // A result that the person has put on another trend since stays there.
  const journal = await tx.all<JournalRow>(
    `SELECT report_id AS reportId, item_key AS lineId, before_json AS before, after_json AS after
      FROM lab_history_repair_journal
      WHERE run_id = ?1 AND NOT EXISTS (
        SELECT 1 FROM user_metric_memberships
        WHERE source_report_id = report_id AND source_report_item_id = item_key
          AND assigned_by IN ('user_confirmed', 'merge') AND updated_at > ?2)`,
    [run.id, run.completedAt],
  )
  const movedLineIds: string[] = []
  let restoredLines = 0
  for (const reportId of new Set(journal.map((change) => change.reportId))) {
    const changes = new Map(
      findRows(journal, 'reportId', reportId).map((change) => [change.lineId, change]),
    )
    const snapshot = await readSavedSnapshot(tx, reportId)
    if (!snapshot) continue
    const changedItemIds: string[] = []
    const lines = snapshot.items.map((line) => {
      const change = changes.get(line.id)
      if (!change || !repairJournalStateMatches(line, change.after)) return line
      const restored = restoreLine(line, change.before)
      restoredLines += 1
      if (isPlacedAnew(line, restored)) changedItemIds.push(line.id)
      return restored
    })
    await rewriteReport(tx, snapshot, reportId, lines, { changedItemIds })
    movedLineIds.push(...changedItemIds)
  }
  await regroupResults(tx)
  await restorePlaces(tx, run.id, movedLineIds)
  await updateLocalLabHistoryRepairRun(tx, run.id, { status: 'undone', undoneAt: nowISO() })
  return restoredLines
}

/** Puts results back on the trends that they were on, as far as there still are these. */
async function restorePlaces(tx: Sql, runId: string, lineIds: readonly string[]) {
  await tx.run(
    `UPDATE user_metric_memberships AS membership
      SET metric_id = metric.id, origin_metric_id = place ->> 'originMetricId',
        assigned_by = place ->> 'assignedBy', operation_id = place ->> 'operationId',
        rule_id = place ->> 'ruleId', updated_at = ?1
      FROM (
        SELECT report_id, item_key, before_json -> '$.place' AS place
        FROM lab_history_repair_journal
        WHERE run_id = ?2 AND item_key IN (SELECT value FROM json_each(?3))
      ) AS line
      JOIN user_metrics AS metric ON metric.id = place ->> 'metricId' AND metric.state = 'active'
      WHERE source_report_id = report_id AND source_report_item_id = item_key`,
    [nowISO(), runId, JSON.stringify(lineIds)],
  )
}

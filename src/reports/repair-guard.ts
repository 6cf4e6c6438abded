import type { Sql } from '@/platform/database.types'
import { getDb } from '@/store/local-db'

const STATUSES_WITH_REPORTS_SENT = [
  'uploading_manifest',
  'queued',
  'processing',
  'ready',
  'applying',
]

/**
 * To be asked before a saved lab report changes: a repair works on reports as they were sent to the service,
 * from its first moment until its results are in place. Not for use inside a transaction.
 */
export async function assertLabHistoryRepairMutationAllowed() {
  await assertNoRepairIn(await getDb(), ['preparing_local', ...STATUSES_WITH_REPORTS_SENT])
}

/** The same for saves that earlier versions left waiting: a repair begins by waiting for these. */
export async function assertLabHistoryRepairAllowsWaitingSaves(tx: Sql) {
  await assertNoRepairIn(tx, STATUSES_WITH_REPORTS_SENT)
}

async function assertNoRepairIn(db: Sql, statuses: readonly string[]) {
  const runUnderWay = await db.first(
    `SELECT 1 FROM lab_history_repair_runs
      WHERE status IN (SELECT value FROM json_each(?))
      LIMIT 1`,
    [JSON.stringify(statuses)],
  )
  if (runUnderWay) throw new Error('LAB_HISTORY_REPAIR_IN_PROGRESS')
}

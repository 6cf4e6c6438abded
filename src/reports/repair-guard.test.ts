import { expect, test } from 'vitest'
import { assertLabHistoryRepairMutationAllowed } from '@/reports/repair-guard'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

test('saved reports rest while a repair works on them, not while it waits or when it is over', async () => {
  const db = await openNewRecord()
  await db.exec(`
    INSERT INTO lab_history_repair_runs (id, client_run_id, status, total_reports, started_at, updated_at)
      VALUES ('run', 'run', '', 1, '', ''), ('newer', 'newer', 'superseded', 1, '', '')`)
  const enter = (status: string) =>
    db.run("UPDATE lab_history_repair_runs SET status = ? WHERE id = 'run'", [status])
  const working = 'preparing_local uploading_manifest queued processing ready applying'
  for (const status of working.split(' ')) {
    await enter(status)
    await expect(assertLabHistoryRepairMutationAllowed()).rejects.toThrow(
      'LAB_HISTORY_REPAIR_IN_PROGRESS',
    )
  }
  for (const status of ['retry_wait', 'needs_attention', 'failed', 'applied', 'undone']) {
    await enter(status)
    await assertLabHistoryRepairMutationAllowed()
  }
})

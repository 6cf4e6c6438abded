import type { Sql } from '@/platform/database.types'
import { assertLabHistoryRepairMutationAllowed } from '@/reports/repair-guard'
import type { AccountSession } from '@/store/account-session'
import { changeRecordNow } from '@/store/record-change'
import { runSerializedLocalWrite } from '@/store/write-queue'

/** Changes saved lab reports in their turn, all of it or nothing. */
export async function changeSavedReports<Result>(
  session: AccountSession,
  change: (tx: Sql) => Promise<Result>,
): Promise<Result> {
  // A repair that is over by the change's turn has changed the lines that the person had before them.
  await assertLabHistoryRepairMutationAllowed()
  return runSerializedLocalWrite(async () => {
    await assertLabHistoryRepairMutationAllowed()
    return changeRecordNow(session, change)
  })
}

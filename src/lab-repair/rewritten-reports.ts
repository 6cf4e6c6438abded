import type { Sql } from '@/platform/database.types'
import { rebuildLocalReportSnapshotInOpenTransaction } from '@/reports/report-rebuild'
import type { ReportItem } from '@/results/report-item'
import type { ReportReviewSnapshot } from '@/results/review-snapshot'
import { nowISO } from '@/store/ids-and-times'
import {
  rebuildUserMetricGroupingInTransaction,
  reconcileUserMetricIdentitiesInTransaction,
} from '@/user-metrics/result-places'

/** The report with other lines. Its results find their trends with `regroupResults`, once for all reports. */
export function rewriteReport(
  tx: Sql,
  snapshot: ReportReviewSnapshot,
  reportId: string,
  items: readonly ReportItem[],
  lineIds: { changedItemIds: readonly string[]; resetManualMembershipItemIds?: readonly string[] },
) {
  const rewritten = { ...snapshot, savedAt: nowISO(), items }
  return rebuildLocalReportSnapshotInOpenTransaction(tx, reportId, rewritten, {
    preserveManualMemberships: true,
    rebuildGrouping: false,
    ...lineIds,
  })
}

export async function regroupResults(tx: Sql) {
  await rebuildUserMetricGroupingInTransaction(tx, undefined, { leavesLostResults: true })
  await reconcileUserMetricIdentitiesInTransaction(tx)
}

/**
 * Makes the change, and refuses it when it leaves the record damaged. Rows that had lost their parent before, as
 * sync can leave them, don't count.
 */
export async function changeSoundly<Result>(tx: Sql, change: () => Promise<Result>) {
  const readOrphans = async () => {
    const rows = await tx.all(
      'SELECT "table" AS tableName, rowid AS rowId, parent, fkid FROM pragma_foreign_key_check',
    )
    return rows.map((row) => JSON.stringify(row))
  }
  const known = new Set(await readOrphans())
  const result = await change()
  const orphans = await readOrphans()
  if (orphans.some((orphan) => !known.has(orphan))) {
    throw new Error('LAB_HISTORY_REPAIR_FOREIGN_KEY_CHECK_FAILED')
  }
  const check = await tx.first<{ integrity_check: string }>('PRAGMA integrity_check')
  if (check?.integrity_check !== 'ok') {
    throw new Error('LAB_HISTORY_REPAIR_INTEGRITY_CHECK_FAILED')
  }
  return result
}

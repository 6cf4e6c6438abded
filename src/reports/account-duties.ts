import { findImagesOfReports } from '@/reports/papers/image-files'
import { kickLocalMaterialSync, stopLocalMaterialSync } from '@/reports/papers/material-sync'
import { repairMissingLocalReportImages } from '@/reports/papers/report-images'
import type { AccountDuties } from '@/store/account-duties'
import { readColumnTexts } from '@/store/column-texts'

export const reportDuties: AccountDuties = {
  start({ isBlocked }) {
    if (isBlocked) return
    kickLocalMaterialSync()
    // What could not be fetched is tried again at the next return.
    void repairMissingLocalReportImages().catch(() => {})
  },
  stop: stopLocalMaterialSync,
  /** A photo may lie under the id of a report that no longer names it, or doesn't yet. */
  async findFiles(record) {
    const columns = ['server_id', 'source_id', 'report_id']
    const ids = await Promise.all(columns.map((name) => readColumnTexts(record, name)))
    return findImagesOfReports(ids.flat())
  },
}

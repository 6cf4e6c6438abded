import { findImagesOfReports } from '@/reports/papers/image-files'
import { repairMissingLocalReportImages } from '@/reports/papers/report-images'
import type { AccountDuties } from '@/store/account-duties'
import { readColumnTexts } from '@/store/column-texts'

/** Its code reaches far into the record, and the first screen does without it. */
const materialSync = () => import('@/reports/papers/material-sync')
let isStarted = false

export const reportDuties: AccountDuties = {
  start({ isBlocked }) {
    if (isBlocked) return
    isStarted = true
    void materialSync()
      .then(({ kickLocalMaterialSync }) => isStarted && kickLocalMaterialSync())
      .catch(() => {
        // Without its code nothing runs until the next return.
      })
    // What could not be fetched is tried again at the next return.
    void repairMissingLocalReportImages().catch(() => {})
  },
  stop() {
    if (!isStarted) return
    isStarted = false
    void materialSync()
      .then(({ stopLocalMaterialSync }) => stopLocalMaterialSync())
      .catch(() => {
        // Without its code nothing ever ran.
      })
  },
  /** A photo may lie under the id of a report that no longer names it, or doesn't yet. */
  async findFiles(record) {
    const columns = ['server_id', 'source_id', 'report_id']
    const ids = await Promise.all(columns.map((name) => readColumnTexts(record, name)))
    return findImagesOfReports(ids.flat())
  },
}

import { kickLocalMaterialSync, stopLocalMaterialSync } from '@/reports/papers/material-sync'
import { repairMissingLocalReportImages } from '@/reports/papers/report-images'

export interface SignedInAccount {
  userId: string
  /** As the service has confirmed it. */
  cloudBackupEnabled: boolean
  /** A backup must come first: the screens wait, and so does all that would write to the record. */
  isBlocked: boolean
}

/** What a room does beside its screens for as long as an account is signed in. */
interface SignedInWork {
  /** Called anew whenever something of the account changes, and on every return of the app to the foreground. */
  start(account: SignedInAccount): void
  stop(): void
}

const reports: SignedInWork = {
  start({ isBlocked }) {
    if (isBlocked) return
    kickLocalMaterialSync()
    // What could not be fetched is tried again at the next return.
    void repairMissingLocalReportImages().catch(() => {})
  },
  stop: stopLocalMaterialSync,
}

/** Each room with such work adds it here: sync, the repair of earlier reports, reminders. */
const signedInWork: readonly SignedInWork[] = [reports]

export function startSignedInWork(account: SignedInAccount) {
  for (const work of signedInWork) work.start(account)
}

export function stopSignedInWork() {
  for (const work of signedInWork) work.stop()
}

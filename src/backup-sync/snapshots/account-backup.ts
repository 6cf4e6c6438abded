import {
  lowerLabRepairCloudBarrier,
  raiseLabRepairCloudBarrier,
} from '@/backup-sync/lab-repair-barrier'
import { waitForRecordSync } from '@/backup-sync/records/passes'
import { waitForAssetRestore } from '@/backup-sync/snapshots/restored-images'
import { forgetCleanVersion } from '@/backup-sync/snapshots/unchanged-record'
import { waitForUploadPass } from '@/backup-sync/snapshots/upload-pass'

/** For a repair of earlier reports, before it touches them: once this has ended, nothing of the record is sent. */
export async function beginLabRepairCloudBarrier(userId: string) {
  await raiseLabRepairCloudBarrier(userId)
  await waitForCloudBackupWrites(userId)
}

/** The next pass sends what the repair has changed. */
export async function endLabRepairCloudBarrier(userId: string) {
  await lowerLabRepairCloudBarrier(userId)
  forgetCleanVersion(userId)
}

async function waitForCloudBackupWrites(userId: string) {
  await waitForRecordSync(userId)
  await waitForUploadPass(userId)
  await waitForAssetRestore(userId)
}

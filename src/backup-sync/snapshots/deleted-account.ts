import { lowerLabRepairCloudBarrier } from '@/backup-sync/lab-repair-barrier'
import { endCloudBackupRestoreRuntimeBarrier } from '@/backup-sync/restore-barrier'
import { forgetCleanVersion } from '@/backup-sync/snapshots/unchanged-record'
import { clearCloudBackupAssetDirtyState } from '@/store/backup-signals'

/** For an account that is deleted from the phone. What is stored under its id goes with all else of that name. */
export async function clearCloudBackupState(userId: string) {
  endCloudBackupRestoreRuntimeBarrier(userId)
  await lowerLabRepairCloudBarrier(userId)
  forgetCleanVersion(userId)
  clearCloudBackupAssetDirtyState(userId)
}

import { reconcileOnDemandSync, subscribeOnDemandSyncState } from '@/backup-sync/on-demand-sync'
import { isRecordSyncInitialized } from '@/backup-sync/record-sync-device'
import { isCloudBackupRestoreBarrierActive } from '@/backup-sync/restore-barrier'
import { getCurrentUserId, getDb } from '@/store/local-db'
import { isHalfReceived } from '@/store/record-arrival'

/** False while the record is only partly on this phone. */
export async function hasRecordArrived(userId: string) {
  if (await isCloudBackupRestoreBarrierActive(userId)) return false
  return !(await isHalfReceived(await getDb()))
}

/**
 * Ends once the record is whole. One that was never compared with the service's is compared first; where that
 * fails, it is taken for whole as it stands.
 */
export async function waitForRecordArrival(userId: string) {
  if (!(await isRecordSyncInitialized())) await reconcileOnDemandSync(userId).catch(() => {})
  const isOver = async () => getCurrentUserId() !== userId || hasRecordArrived(userId)
  await new Promise<void>((resolve) => {
    const unsubscribe = subscribeOnDemandSyncState(() => void check())
    async function check() {
      // Whoever waited finds out by themselves that the record can't be read.
      if (!(await isOver().catch(() => true))) return
      unsubscribe()
      resolve()
    }
    void check()
  })
}

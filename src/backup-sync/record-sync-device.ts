import { getDb } from '@/store/local-db'

/** Whether the open record has exchanged its rows with the service. From then on sync carries it, not snapshots. */
export async function isRecordSyncInitialized(): Promise<boolean> {
  const db = await getDb()
  const device = await db.first<{ initialized: number }>(
    'SELECT initialized FROM record_sync_device WHERE singleton = 1',
  )
  return device?.initialized === 1
}

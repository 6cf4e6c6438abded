import { keyValue } from '@/platform/key-value'
import { random } from '@/platform/random'
import { getCloudBackupDatabaseInstanceId } from '@/store/deletion-intents'
import { parseStoredJson } from '@/store/stored-json'

/** An upload that goes on in the next pass, for as long as the record's content stays the same. */
export interface CloudBackupPendingUpload {
  version: 2
  snapshotHash: string
  /** The phone's own name for it. */
  clientSnapshotId: string
  snapshotId?: string
  /** The database that the snapshot was read from. */
  databaseInstanceId?: string
}

export const cloudBackupPendingUploadKey = (userId: string) => `cloud_backup_upload_v2:${userId}`

async function readStored(userId: string) {
  const text = await keyValue.get(cloudBackupPendingUploadKey(userId))
  return parseStoredJson(text) as CloudBackupPendingUpload | null
}

export async function readPendingUpload(
  userId: string,
  snapshotHash: string,
): Promise<CloudBackupPendingUpload> {
  const stored = await readStored(userId)
  if (stored?.version === 2 && stored.snapshotHash === snapshotHash) return stored
  return { version: 2, snapshotHash, clientSnapshotId: random.uuid() }
}

export async function writePendingUpload(userId: string, upload: CloudBackupPendingUpload) {
  const databaseInstanceId = await getCloudBackupDatabaseInstanceId()
  const stored: CloudBackupPendingUpload = { ...upload, databaseInstanceId }
  await keyValue.set(cloudBackupPendingUploadKey(userId), JSON.stringify(stored))
}

/** Whether the service's snapshot is the one that this record was last being sent as. */
export async function isPendingUpload(userId: string, snapshotId: string): Promise<boolean> {
  const stored = await readStored(userId)
  return (
    stored?.snapshotId === snapshotId &&
    stored.databaseInstanceId === (await getCloudBackupDatabaseInstanceId())
  )
}

export function removePendingUpload(userId: string) {
  return keyValue.remove(cloudBackupPendingUploadKey(userId))
}

export const cloudBackupDeviceIdKey = (userId: string) => `cloud_backup_device_id_v2:${userId}`

/** Marks this phone's snapshots at the service. */
export async function getCloudBackupDeviceId(userId: string): Promise<string> {
  const key = cloudBackupDeviceIdKey(userId)
  const stored = await keyValue.get(key)
  if (stored) return stored
  const id = random.uuid()
  await keyValue.set(key, id)
  return id
}

import { keyValue } from '@/platform/key-value'
import { random } from '@/platform/random'
import { parseStoredJson } from '@/store/stored-json'

/** An upload that goes on in the next pass, for as long as the record's content stays the same. */
export interface CloudBackupPendingUpload {
  version: 2
  snapshotHash: string
  /** The phone's own name for it. */
  clientSnapshotId: string
  snapshotId?: string
}

export const cloudBackupPendingUploadKey = (userId: string) => `cloud_backup_upload_v2:${userId}`

export async function readPendingUpload(
  userId: string,
  snapshotHash: string,
): Promise<CloudBackupPendingUpload> {
  const text = await keyValue.get(cloudBackupPendingUploadKey(userId))
  const stored = parseStoredJson(text) as CloudBackupPendingUpload | null
  if (stored?.version === 2 && stored.snapshotHash === snapshotHash) return stored
  return { version: 2, snapshotHash, clientSnapshotId: random.uuid() }
}

export function writePendingUpload(userId: string, upload: CloudBackupPendingUpload) {
  return keyValue.set(cloudBackupPendingUploadKey(userId), JSON.stringify(upload))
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

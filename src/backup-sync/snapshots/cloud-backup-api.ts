import { accountApiClient, apiClient, isRequestFailure } from '@/account/api-client'
import { servicePathOf } from '@/account/service-path'
import { runImageTransfer } from '@/account/transfer-queues'
import type { CloudBackupStatus } from '@/backup-sync/cloud-backup-presentation'
import type {
  BackupAsset,
  BackupRow,
  BackupSnapshotPayload,
  ChunkDescriptor,
} from '@/backup-sync/snapshots/snapshot-format'
import type { AccountSession } from '@/store/account-session'

/** An image as the service tells of it. */
export interface ReceivedAsset {
  key: string
  mimeType: string
  sizeBytes: number
  downloadUrl: string
  sha256?: string
}

/** Lets an empty record take the place of a full copy, after the person has deleted everything. */
export interface EmptyReplacement {
  destructiveIntentId?: string
  destructiveReason?: 'user_deleted_all_health_data'
}

export interface SnapshotBegin extends EmptyReplacement {
  /** Repeated for as long as the content stays the same: the upload then goes on where it ended. */
  clientSnapshotId: string
  deviceId: string
  baseRevision: number
  schemaVersion: number
  snapshotHash: string
  chunks: ChunkDescriptor[]
  assets: Pick<BackupAsset, 'key' | 'mimeType' | 'sizeBytes' | 'fingerprint' | 'sha256'>[]
  deviceUpdatedAt: string
}

export interface SnapshotProgress {
  snapshotId: string
  missingChunkKeys: string[]
  missingAssetKeys: string[]
}

export interface SnapshotManifest {
  snapshotId: string
  revision: number
  schemaVersion: number
  snapshotHash: string
  chunks: ChunkDescriptor[]
  assets: ReceivedAsset[]
}

export interface SnapshotHistoryEntry {
  snapshotId: string
  finalizedAt: string
  assetCount: number
  expiresAt: string
  deviceId: string
}

/** The older protocol sends all rows in one request. */
export interface LegacyBegin extends EmptyReplacement {
  schemaVersion: number
  payload: LegacyPayload
  assets: Pick<BackupAsset, 'key' | 'mimeType' | 'sizeBytes' | 'fingerprint'>[]
  deviceUpdatedAt: string
}

export interface LegacyPayload {
  tables: Partial<BackupSnapshotPayload['tables']>
  preferences: BackupSnapshotPayload['preferences']
}

export interface LegacyBackup {
  schemaVersion: number
  revision: number
  payload: LegacyPayload
  assets: ReceivedAsset[]
}

const snapshots = '/cloud-backup/v2/snapshots'

/** With a session each request belongs to its account and fails once that has changed. */
export function createCloudBackupApi(session?: AccountSession) {
  const client = session ? accountApiClient(session) : apiClient
  const snapshotPath = (snapshotId: string) =>
    servicePathOf('cloud-backup/v2/snapshots', snapshotId)
  const chunkPath = (snapshotId: string, chunkKey: string) =>
    `${snapshotPath(snapshotId)}/chunks/${encodeURIComponent(chunkKey)}`

  function sendFile(path: string, fields: Record<string, string>, asset: BackupAsset) {
    const form = [
      ...Object.entries(fields).map(([name, value]) => ({ name, value })),
      { name: 'file', fileUri: asset.uri, fileName: asset.name, contentType: asset.mimeType },
    ]
    return runImageTransfer(() => client.post(path, { form }))
  }

  return {
    statusV2: () => client.get<{ active?: { revision: number } | null }>('/cloud-backup/v2/status'),
    beginV2: (body: SnapshotBegin) => client.post<SnapshotProgress>(snapshots, body),
    /** The text is the one that was hashed, so that the service can check it. */
    uploadChunkV2: (snapshotId: string, chunkKey: string, encodedRows: string) =>
      client.put(chunkPath(snapshotId, chunkKey), { encodedRows }),
    uploadAssetV2: (snapshotId: string, deviceId: string, asset: BackupAsset) =>
      sendFile(`${snapshotPath(snapshotId)}/assets`, { deviceId, assetKey: asset.key }, asset),
    finalizeV2: (snapshotId: string) =>
      client.post<{ revision: number }>(`${snapshotPath(snapshotId)}/finalize`),
    manifestV2: (snapshotId = 'current') =>
      client.get<SnapshotManifest>(`${snapshotPath(snapshotId)}/manifest`),
    chunkV2: (snapshotId: string, chunkKey: string) =>
      client.get<{ rows: BackupRow[] }>(chunkPath(snapshotId, chunkKey)),
    historyV2: () => client.get<SnapshotHistoryEntry[]>('/cloud-backup/v2/history'),
    restoreHistoryV2: (snapshotId: string) =>
      client.post<{ snapshotId: string }>(
        `${servicePathOf('cloud-backup/v2/history', snapshotId)}/restore`,
      ),

    begin: (body: LegacyBegin) =>
      client.put<{ revision: number; missingAssetKeys: string[] }>('/cloud-backup', body),
    uploadAsset: (asset: BackupAsset) =>
      sendFile('/cloud-backup/assets', { assetKey: asset.key }, asset),
    finalize: () => client.post('/cloud-backup/finalize'),
    get: () => client.get<LegacyBackup>('/cloud-backup'),
    status: () => client.get<CloudBackupStatus>('/cloud-backup/status'),
  }
}

export type CloudBackupApi = ReturnType<typeof createCloudBackupApi>

export const cloudBackupApi = createCloudBackupApi()

/** The answer's data, or null when the service has no such thing. */
export async function unlessMissing<Data>(answer: Promise<{ data: Data }>): Promise<Data | null> {
  try {
    return (await answer).data
  } catch (error) {
    if (isRequestFailure(error, 404)) return null
    throw error
  }
}

import { type CloudBackupClientState, errorCode } from '@/backup-sync/snapshots/client-state'
import { syncLegacy } from '@/backup-sync/snapshots/legacy-upload'
import {
  getCloudBackupDeviceId,
  readPendingUpload,
  writePendingUpload,
} from '@/backup-sync/snapshots/pending-upload'
import {
  BACKUP_SCHEMA_VERSION,
  describeAsset,
  describeChunk,
  stableStringify,
} from '@/backup-sync/snapshots/snapshot-format'
import {
  findAsset,
  PIECES_A_CYCLE,
  sendPieces,
  type SnapshotUpload,
} from '@/backup-sync/snapshots/snapshot-upload'
import { nowISO } from '@/store/ids-and-times'
import { assertLegacyRecoveryAllowsBackup } from '@/store/legacy-recovery-status'

const MOST_CYCLES = 25

/** Sends what the service lacks of a snapshot; what has arrived stays there, however often this is cut off. */
export async function syncInPieces(
  upload: SnapshotUpload,
  baseRevision: number,
): Promise<CloudBackupClientState> {
  const { userId, api, snapshot, replacement, settle } = upload
  const pending = await readPendingUpload(userId, snapshot.hash)
  const deviceId = await getCloudBackupDeviceId(userId)

  for (let cycle = 0; cycle < MOST_CYCLES; cycle++) {
    assertLegacyRecoveryAllowsBackup(userId)
    const begin = {
      clientSnapshotId: pending.clientSnapshotId,
      deviceId,
      baseRevision,
      schemaVersion: BACKUP_SCHEMA_VERSION,
      snapshotHash: snapshot.hash,
      chunks: snapshot.chunks.map(describeChunk),
      assets: snapshot.assets.map(describeAsset),
      deviceUpdatedAt: nowISO(),
      ...replacement,
    }
    const progress = await api.beginV2(begin).catch((error: unknown) => {
      if (errorCode(error) === 'CLOUD_BACKUP_V2_WRITES_NOT_ENABLED') return null
      throw error
    })
    if (!progress) return syncLegacy(upload)
    const { snapshotId, missingChunkKeys, missingAssetKeys } = progress.data
    await writePendingUpload(userId, { ...pending, snapshotId })

    await sendPieces(upload, missingChunkKeys, (key) => {
      const chunk = snapshot.chunks.find((each) => each.key === key)
      if (!chunk) throw new Error(`BACKUP_CHUNK_NOT_FOUND:${key}`)
      return api.uploadChunkV2(snapshotId, key, stableStringify(chunk.rows))
    })
    await sendPieces(upload, missingAssetKeys, (key) =>
      api.uploadAssetV2(snapshotId, deviceId, findAsset(snapshot, key)),
    )
    if (Math.max(missingChunkKeys.length, missingAssetKeys.length) > PIECES_A_CYCLE) continue

    assertLegacyRecoveryAllowsBackup(userId)
    const { data } = await api.finalizeV2(snapshotId)
    return settle({ protocol: 'v2', revision: data.revision })
  }
  return { state: 'upload_pending', changed: true }
}

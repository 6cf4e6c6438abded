import type { CloudBackupClientState } from '@/backup-sync/snapshots/client-state'
import type { BackupTable } from '@/backup-sync/snapshots/snapshot-format'
import {
  findAsset,
  PIECES_A_CYCLE,
  sendPieces,
  type SnapshotUpload,
} from '@/backup-sync/snapshots/snapshot-upload'
import { nowISO } from '@/store/ids-and-times'
import { assertLegacyRecoveryAllowsBackup } from '@/store/legacy-recovery-status'

const LEGACY_SCHEMA_VERSION = 13

/** A service of the older protocol doesn't know them. */
const UNKNOWN_TABLES: readonly BackupTable[] = [
  'local_upload_assets',
  'local_materials',
  'local_material_jobs',
  'metric_display_groups',
  'metric_display_group_anchors',
  'local_image_archives',
  'manual_timeline_records',
  'manual_timeline_medications',
  'manual_timeline_attachments',
]

/** Sends all rows in one request, for a service that takes no snapshots in pieces. */
export async function syncLegacy(upload: SnapshotUpload): Promise<CloudBackupClientState> {
  const { userId, api, snapshot, replacement, settle } = upload
  const tables: Partial<typeof snapshot.payload.tables> = { ...snapshot.payload.tables }
  for (const table of UNKNOWN_TABLES) {
    // A copy without these rows would count as whole.
    if (tables[table]!.length > 0) throw new Error('CLOUD_BACKUP_V2_REQUIRED')
    delete tables[table]
  }

  assertLegacyRecoveryAllowsBackup(userId)
  const { data } = await api.begin({
    schemaVersion: LEGACY_SCHEMA_VERSION,
    payload: { tables, preferences: snapshot.payload.preferences },
    assets: snapshot.assets.map(({ key, mimeType, sizeBytes, fingerprint }) => ({
      key,
      mimeType,
      sizeBytes,
      fingerprint,
    })),
    deviceUpdatedAt: nowISO(),
    ...replacement,
  })
  const { missingAssetKeys: missingKeys } = data
  await sendPieces(upload, missingKeys, (key) => api.uploadAsset(findAsset(snapshot, key)))
  if (missingKeys.length > PIECES_A_CYCLE) return { state: 'upload_pending', changed: true }

  assertLegacyRecoveryAllowsBackup(userId)
  if (missingKeys.length === 0) return settle({ protocol: 'v1', revision: data.revision })
  await api.finalize()
  return settle({ protocol: 'v1', revision: data.revision + 1 })
}

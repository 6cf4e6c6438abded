import { yieldToReportTransfers } from '@/account/transfer-queues'
import type { CloudBackupClientState } from '@/backup-sync/snapshots/client-state'
import type { CloudBackupApi, EmptyReplacement } from '@/backup-sync/snapshots/cloud-backup-api'
import type { CloudBackupLineage } from '@/backup-sync/snapshots/lineage'
import type { LocalBackupSnapshot } from '@/backup-sync/snapshots/read-snapshot'
import type { BackupAsset } from '@/backup-sync/snapshots/snapshot-format'
import { threeAtATime } from '@/backup-sync/snapshots/three-at-a-time'
import { type AccountSession, assertAccountSession } from '@/store/account-session'

/** A snapshot on its way to the service. */
export interface SnapshotUpload {
  userId: string
  session: AccountSession
  api: CloudBackupApi
  snapshot: LocalBackupSnapshot
  replacement: EmptyReplacement
  /** Closes the pass once the service has the snapshot, as the copy that is named here. */
  settle(copy?: Pick<CloudBackupLineage, 'protocol' | 'revision'>): Promise<CloudBackupClientState>
}

/** So many chunks, and so many images, are sent before the service is asked what is still missing. */
export const PIECES_A_CYCLE = 12

/** Sends the first of the missing pieces, after whatever a report waits for. */
export async function sendPieces(
  { userId, session }: SnapshotUpload,
  missingKeys: readonly string[],
  send: (key: string) => Promise<unknown>,
) {
  await yieldToReportTransfers(userId)
  assertAccountSession(session, userId)
  await threeAtATime(missingKeys.slice(0, PIECES_A_CYCLE), send)
}

export function findAsset({ assets }: LocalBackupSnapshot, key: string): BackupAsset {
  const asset = assets.find((each) => each.key === key)
  if (!asset) throw new Error(`BACKUP_ASSET_NOT_FOUND:${key}`)
  return asset
}

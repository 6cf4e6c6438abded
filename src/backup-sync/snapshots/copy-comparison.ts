import {
  type CloudBackupApi,
  createCloudBackupApi,
  unlessMissing,
} from '@/backup-sync/snapshots/cloud-backup-api'
import { type CloudBackupLineage, readOwnLineage } from '@/backup-sync/snapshots/lineage'
import { isPendingUpload } from '@/backup-sync/snapshots/pending-upload'
import type { LocalBackupSnapshot } from '@/backup-sync/snapshots/read-snapshot'
import { type ChunkDescriptor, hasAnyBackupContent } from '@/backup-sync/snapshots/snapshot-format'
import type { AccountSession } from '@/store/account-session'
import { PRIMARY_HEALTH_TABLES } from '@/store/deletion-intents'

interface RecordToSend {
  userId: string
  snapshot: LocalBackupSnapshot
  lineage: CloudBackupLineage | null
  rowCount: number
  /** The person deleted all that there was. */
  isEmptied: boolean
  force: boolean
}

/**
 * Which way the record has to go. A copy that holds what this phone has never had, or has lost, comes here first:
 * nothing that was written here meanwhile makes up for it.
 */
export async function compareWithCopy(
  api: CloudBackupApi,
  { userId, snapshot, lineage, rowCount, isEmptied, force }: RecordToSend,
  active: { revision: number } | null,
): Promise<'send' | 'restore' | 'none'> {
  const mayTakePlaceOf = (revision: number) =>
    rowCount > 0 ||
    isEmptied ||
    (lineage?.primaryHealthRowCount === 0 && lineage.revision === revision)

  if (!active) {
    const legacy = lineage && rowCount > 0 ? null : await unlessMissing(api.get())
    if (!legacy) return hasAnyBackupContent(snapshot.payload) ? 'send' : 'none'
    return lineage && mayTakePlaceOf(legacy.revision) ? 'send' : 'restore'
  }
  if (!mayTakePlaceOf(active.revision)) return 'restore'
  const isOwn = lineage?.protocol === 'v2' && lineage.revision === active.revision
  if (isOwn || (lineage && force)) return 'send'

  const { data: manifest } = await api.manifestV2()
  // Sent from here, and only the answer was lost.
  if (await isPendingUpload(userId, manifest.snapshotId)) return 'send'
  // The copy of another phone: this one may have lain in a drawer for years.
  return lineage && countRows(manifest.chunks) <= countRows(snapshot.chunks) ? 'send' : 'restore'
}

/** Whether the service has a copy that the record on this phone neither came from nor went into. */
export async function hasUnseenCopy(session: AccountSession): Promise<boolean> {
  if (await readOwnLineage(session.userId!)) return false
  const api = createCloudBackupApi(session)
  const status = await unlessMissing(api.statusV2())
  return Boolean(status?.active ?? (await unlessMissing(api.get())))
}

function countRows(chunks: readonly ChunkDescriptor[]): number {
  const primary: readonly string[] = PRIMARY_HEALTH_TABLES
  return chunks
    .filter(({ tableName }) => primary.includes(tableName))
    .reduce((sum, { rowCount }) => sum + rowCount, 0)
}

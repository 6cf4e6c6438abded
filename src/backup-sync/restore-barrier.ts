import { keyValue } from '@/platform/key-value'
import { isRecord, parseStoredJson } from '@/store/stored-json'

/** Stands while a copy of the service is put in place of the record, and survives the end of the app. */
export interface CloudBackupRestoreJournal {
  version: 1
  /** Whose record is being replaced. */
  userId: string
  protocol: 'v1' | 'v2'
  snapshotId: string
  schemaVersion: number
  revision: number
  snapshotHash: string
  phase: (typeof PHASES)[number]
  /** The person chose this copy from the history: what the phone holds goes. */
  replacesRecord?: true
  /** When the first attempt began. */
  startedAt: string
}

/** Written before any row changes, after all rows have, and once these proved sound. */
const PHASES = ['prepared', 'structure_installed', 'validated'] as const

/** Accounts whose record is being restored now, from before the journal is written. */
const restoring = new Set<string>()

export function beginCloudBackupRestoreRuntimeBarrier(userId: string) {
  restoring.add(userId)
}

export function endCloudBackupRestoreRuntimeBarrier(userId: string) {
  restoring.delete(userId)
}

/** Nothing else may write to the record or send it away while this holds. */
export async function isCloudBackupRestoreBarrierActive(userId: string) {
  return restoring.has(userId) || (await readCloudBackupRestoreJournal(userId)) !== null
}

export function cloudBackupRestoreJournalKey(userId: string) {
  return `cloud_backup_structured_restore_v1:${userId}`
}

export function writeCloudBackupRestoreJournal(journal: CloudBackupRestoreJournal) {
  return keyValue.set(cloudBackupRestoreJournalKey(journal.userId), JSON.stringify(journal))
}

export function clearCloudBackupRestoreJournal(userId: string) {
  return keyValue.remove(cloudBackupRestoreJournalKey(userId))
}

export async function readCloudBackupRestoreJournal(
  userId: string,
): Promise<CloudBackupRestoreJournal | null> {
  const text = await keyValue.get(cloudBackupRestoreJournalKey(userId))
  if (text === null) return null
  const stored = parseStoredJson(text)
  if (isRecord(stored) && isJournalOf(userId, stored)) return stored
  // No restore could go on from it, and as long as it lies there sync waits for one.
  await clearCloudBackupRestoreJournal(userId)
  return null
}

function isJournalOf(
  userId: string,
  stored: Partial<Record<keyof CloudBackupRestoreJournal, unknown>>,
): stored is CloudBackupRestoreJournal {
  return (
    stored.version === 1 &&
    stored.userId === userId &&
    (stored.protocol === 'v1' || stored.protocol === 'v2') &&
    typeof stored.snapshotId === 'string' &&
    typeof stored.snapshotHash === 'string' &&
    typeof stored.schemaVersion === 'number' &&
    typeof stored.revision === 'number' &&
    PHASES.some((phase) => phase === stored.phase) &&
    typeof stored.startedAt === 'string'
  )
}

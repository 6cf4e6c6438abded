import { isRequestFailure } from '@/account/api-client'
import { clock } from '@/platform/clock'
import { keyValue } from '@/platform/key-value'
import { nowISO } from '@/store/ids-and-times'
import { getCurrentUserId } from '@/store/local-db'
import { isRecord, parseStoredJson } from '@/store/stored-json'

/** How a backup pass ended. */
export interface CloudBackupClientState {
  /** The last two wait for images of a restore, and for the repair of earlier reports. */
  state:
    | 'complete'
    | 'upload_pending'
    | 'retry_scheduled'
    | 'update_required'
    | 'quota_exceeded'
    | 'error'
    | 'restore_pending'
    | 'paused_for_lab_repair'
  /** Whether the pass changed the service's copy or the record. */
  changed: boolean
  /** With "complete" it tells of images that are lost. */
  errorCode?: string
  nextRetryAt?: string
  completedAssets?: number
  totalAssets?: number
}

export type StoredCloudBackupClientState = CloudBackupClientState & { updatedAt: string }

export const cloudBackupClientStateKey = (userId: string) =>
  `cloud_backup_client_state_v2:${userId}`

/** Null also when it can't be read: screens only show it. */
export async function getCloudBackupClientState(
  userId: string,
): Promise<StoredCloudBackupClientState | null> {
  const text = await keyValue.get(cloudBackupClientStateKey(userId)).catch(() => null)
  const stored = parseStoredJson(text)
  return isRecord(stored) ? (stored as StoredCloudBackupClientState) : null
}

/** Gives the state back for the caller of the pass. One whose account was left meanwhile leaves no trace. */
export async function storeCloudBackupClientState(userId: string, state: CloudBackupClientState) {
  if (getCurrentUserId() !== userId) return state
  const stored: StoredCloudBackupClientState = { ...state, updatedAt: nowISO() }
  await keyValue.set(cloudBackupClientStateKey(userId), JSON.stringify(stored)).catch(() => {
    // The pass is over either way; the next one writes it again.
  })
  return state
}

const CODES_BY_STATUS: Readonly<Record<number, string>> = {
  413: 'CLOUD_BACKUP_STRUCTURED_QUOTA_EXCEEDED',
  426: 'CLOUD_BACKUP_CLIENT_UPDATE_REQUIRED',
  429: 'CLOUD_BACKUP_RATE_LIMITED',
}

export function errorCode(error: unknown): string {
  const code = isRequestFailure(error)
    ? (error.code ?? CODES_BY_STATUS[error.response?.status ?? 0])
    : undefined
  return code ?? (error instanceof Error ? error.message : 'CLOUD_BACKUP_FAILED')
}

const SHORTEST_WAIT_SECONDS = 60

export function resultForError(error: unknown): CloudBackupClientState {
  const code = errorCode(error)
  const failed = { changed: false, errorCode: code }
  if (code === 'CLOUD_BACKUP_CLIENT_UPDATE_REQUIRED' || code === 'BACKUP_SCHEMA_TOO_NEW')
    return { state: 'update_required', ...failed }
  if (code.includes('QUOTA') || code === 'CLOUD_BACKUP_ROW_TOO_LARGE')
    return { state: 'quota_exceeded', ...failed }

  const answer = isRequestFailure(error) ? error.response : undefined
  const askedSeconds = Number(answer?.headers['retry-after']) || 0
  const hasNoAnswer = (isRequestFailure(error) && !answer) || code.startsWith('NETWORK_')
  if (code === 'CLOUD_BACKUP_RATE_LIMITED' || askedSeconds > 0 || hasNoAnswer) {
    const waitMs = Math.max(SHORTEST_WAIT_SECONDS, askedSeconds) * 1000
    const nextRetryAt = new Date(clock.now() + waitMs).toISOString()
    return { state: 'retry_scheduled', ...failed, nextRetryAt }
  }
  return { state: 'error', ...failed }
}

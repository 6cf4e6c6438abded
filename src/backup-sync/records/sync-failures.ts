import { RequestFailure } from '@/account/api-client'
import { clock } from '@/platform/clock'

/** How a pass over the account's rows, or over their images, has ended. */
export interface RecordSyncResult {
  /** "assets_pending": the rows are level, and images are still to be sent or fetched. */
  state: 'complete' | 'assets_pending' | 'paused' | 'blocked' | 'retry_scheduled'
  pendingAssets?: number
  /** False where the service doesn't sync this account. */
  available?: boolean
  /** Missing when something on this phone has to come first. */
  errorCode?: string
  /** How long the service asked to wait. */
  retryAfterMs?: number
  uploaded: number
  downloaded: number
}

type Failure = Omit<RecordSyncResult, 'uploaded' | 'downloaded'>

const QUOTA_CODE = /^RECORD_SYNC_(STAGING_|STRUCTURE_|RECORD_|ASSET_)?QUOTA_EXCEEDED$/

/** What became of the pass, by what it failed with. */
export function classifyRecordSyncFailure(error: unknown, scope: 'records' | 'assets'): Failure {
  const failure = error instanceof RequestFailure ? error : null
  const { status = 0, headers = {}, data } = failure?.response ?? {}
  const code = failure?.code ?? (error instanceof Error ? error.message : '')
  const retry = (errorCode: string): Failure => {
    const inBody = (data as { retryAfter?: unknown } | null | undefined)?.retryAfter
    const retryAfterMs = readWait(headers['retry-after'], inBody)
    return { state: 'retry_scheduled', errorCode, ...(retryAfterMs !== null && { retryAfterMs }) }
  }
  const blocked = (errorCode: string): Failure => ({ state: 'blocked', errorCode })
  const unavailable: Failure = {
    state: 'paused',
    errorCode: 'SYNC_UNAVAILABLE',
    available: false,
  }

  if (code === 'RECORD_SYNC_PAUSED' || status === 403)
    return { state: 'paused', errorCode: 'SYNC_PERMISSION_PAUSED' }
  if (code === 'RECORD_SYNC_NOT_ENABLED') return unavailable
  if (status === 401 || code === 'RECORD_SYNC_ASSET_AUTH_REQUIRED')
    return blocked('SYNC_AUTH_REQUIRED')
  if (QUOTA_CODE.test(code)) return blocked('SYNC_QUOTA_EXCEEDED')
  if (code === 'RECORD_SYNC_LOCAL_ASSET_MISSING') return blocked('SYNC_LOCAL_IMAGE_MISSING')
  if (code === 'RECORD_SYNC_PARTS_INCOMPLETE' || code === 'RECORD_SYNC_PARTS_CHANGED')
    return retry('SYNC_TRANSFER_INTERRUPTED')
  if (status === 404) {
    if (scope === 'assets') return blocked('SYNC_REMOTE_IMAGE_UNAVAILABLE')
    // The changes that were to be fetched have gone; the next exchange names them anew.
    return failure?.config.url.includes('/sync/commits/')
      ? retry('SYNC_TRANSFER_INTERRUPTED')
      : unavailable
  }
  if (status === 429 || status >= 500) return retry('SYNC_SERVER_UNAVAILABLE')
  if ([400, 413, 422].includes(status) || code === 'RECORD_SYNC_BATCH_TOO_LARGE')
    return blocked(scope === 'records' ? 'SYNC_RECORDS_REJECTED' : 'SYNC_IMAGE_REJECTED')
  if ((failure && !failure.response) || code.startsWith('NETWORK_'))
    return retry('SYNC_NETWORK_UNAVAILABLE')
  return retry('SYNC_TEMPORARILY_UNAVAILABLE')
}

/** Seconds or a date in the header, seconds in the body; 0 when neither says anything, null when it is unreadable. */
function readWait(header: string | undefined, inBody: unknown = 0): number | null {
  const seconds = Number(header ?? inBody)
  const waitMs = Number.isNaN(seconds) ? Date.parse(header ?? '') - clock.now() : seconds * 1000
  return Number.isFinite(waitMs) ? Math.max(0, waitMs) : null
}

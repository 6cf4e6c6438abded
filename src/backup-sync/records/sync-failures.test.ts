import { expect, test } from 'vitest'
import { RequestFailure } from '@/account/api-client'
import { classifyRecordSyncFailure } from '@/backup-sync/records/sync-failures'

function refusal(status: number, data: object | null = null, path = '', retryAfter?: string) {
  const headers: Record<string, string> = retryAfter ? { 'retry-after': retryAfter } : {}
  const request = { method: 'POST', url: `https://service.test${path}`, timeout: 0 } as const
  return new RequestFailure('', request, status ? { status, headers, data } : undefined)
}

test.for<[error: Error, state: string, code: string, more?: object]>([
  [refusal(400, { code: 'RECORD_SYNC_PAUSED' }), 'paused', 'PERMISSION_PAUSED'],
  [refusal(403), 'paused', 'PERMISSION_PAUSED'],
  [
    refusal(400, { code: 'RECORD_SYNC_NOT_ENABLED' }),
    'paused',
    'UNAVAILABLE',
    { available: false },
  ],
  [refusal(401), 'blocked', 'AUTH_REQUIRED'],
  [refusal(413, { code: 'RECORD_SYNC_QUOTA_EXCEEDED' }), 'blocked', 'QUOTA_EXCEEDED'],
  [refusal(413, { code: 'RECORD_SYNC_ASSET_QUOTA_EXCEEDED' }), 'blocked', 'QUOTA_EXCEEDED'],
  [
    refusal(409, { code: 'RECORD_SYNC_PARTS_INCOMPLETE' }),
    'retry_scheduled',
    'TRANSFER_INTERRUPTED',
    { retryAfterMs: 0 },
  ],
  [
    refusal(404, null, '/sync/commits/7/parts/0'),
    'retry_scheduled',
    'TRANSFER_INTERRUPTED',
    { retryAfterMs: 0 },
  ],
  [refusal(404, null, '/sync/exchange'), 'paused', 'UNAVAILABLE', { available: false }],
  [
    refusal(429, null, '', '120'),
    'retry_scheduled',
    'SERVER_UNAVAILABLE',
    { retryAfterMs: 120_000 },
  ],
  [
    refusal(503, { retryAfter: 5 }),
    'retry_scheduled',
    'SERVER_UNAVAILABLE',
    { retryAfterMs: 5000 },
  ],
  [refusal(503, null, '', 'soon'), 'retry_scheduled', 'SERVER_UNAVAILABLE'],
  [refusal(422), 'blocked', 'RECORDS_REJECTED'],
  [new Error('RECORD_SYNC_BATCH_TOO_LARGE'), 'blocked', 'RECORDS_REJECTED'],
  [refusal(0), 'retry_scheduled', 'NETWORK_UNAVAILABLE', { retryAfterMs: 0 }],
  [
    new Error('LOCAL_DB_ACCOUNT_CHANGED'),
    'retry_scheduled',
    'TEMPORARILY_UNAVAILABLE',
    { retryAfterMs: 0 },
  ],
])('%s', ([error, state, code, more]) => {
  expect(classifyRecordSyncFailure(error, 'records')).toEqual({
    state,
    errorCode: `SYNC_${code}`,
    ...more,
  })
})

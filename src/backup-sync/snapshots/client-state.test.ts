import { expect, test } from 'vitest'
import { RequestFailure } from '@/account/api-client'
import { resultForError } from '@/backup-sync/snapshots/client-state'
import { stopClock } from '@/platform/clock.node'

const config = { method: 'GET', url: '', timeout: 0 } as const

const answered = (status: number, code?: string, headers: Record<string, string> = {}) =>
  new RequestFailure('', config, { status, headers, data: code ? { code } : null })

test.each([
  [answered(426), 'update_required', 'CLOUD_BACKUP_CLIENT_UPDATE_REQUIRED', undefined],
  [new Error('BACKUP_SCHEMA_TOO_NEW'), 'update_required', 'BACKUP_SCHEMA_TOO_NEW', undefined],
  [answered(413), 'quota_exceeded', 'CLOUD_BACKUP_STRUCTURED_QUOTA_EXCEEDED', undefined],
  [
    new Error('CLOUD_BACKUP_ROW_TOO_LARGE'),
    'quota_exceeded',
    'CLOUD_BACKUP_ROW_TOO_LARGE',
    undefined,
  ],
  [answered(429), 'retry_scheduled', 'CLOUD_BACKUP_RATE_LIMITED', 60],
  [
    answered(429, undefined, { 'retry-after': '120' }),
    'retry_scheduled',
    'CLOUD_BACKUP_RATE_LIMITED',
    120,
  ],
  [answered(503, 'BUSY', { 'retry-after': '5' }), 'retry_scheduled', 'BUSY', 60],
  [
    answered(503, 'BUSY', { 'retry-after': 'Tue, 06 Jan 2026 08:00:00 GMT' }),
    'error',
    'BUSY',
    undefined,
  ],
  [new RequestFailure('Network Error', config), 'retry_scheduled', 'Network Error', 60],
  [answered(500, 'BROKEN'), 'error', 'BROKEN', undefined],
  ['?', 'error', 'CLOUD_BACKUP_FAILED', undefined],
])('%s ends a pass as %s', (error, state, errorCode, waitSeconds) => {
  stopClock('2026-01-05T08:00:00Z')
  const nextRetryAt = new Date(Date.parse('2026-01-05T08:00:00Z') + (waitSeconds ?? 0) * 1000)
  expect(resultForError(error)).toEqual({
    state,
    changed: false,
    errorCode,
    ...(waitSeconds && { nextRetryAt: nextRetryAt.toISOString() }),
  })
})

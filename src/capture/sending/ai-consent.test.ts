import { beforeEach, expect, test } from 'vitest'
import type { User } from '@/account/auth-api'
import {
  cacheAiProcessingConsent,
  clearCachedAiProcessingConsent,
  confirmAiProcessingConsent,
  hasCachedAiProcessingConsent,
  hasCachedAiSummaryConsent,
  hasCurrentAiProcessingConsent,
} from '@/capture/sending/ai-consent'
import { keyValue } from '@/platform/key-value'
import { clearKeyValue } from '@/platform/key-value.node'
import { call } from '../../../dev-service/call.ts'
import { createService } from '../../../dev-service/service.ts'

/** The account as the service gives it after the person has agreed. */
async function agreedAccount(): Promise<User> {
  const service = createService({ databaseFile: ':memory:' })
  const token = service.signIn('mei@example.org').accessToken
  const body = { enabled: true }
  const answer = await call(service, 'PATCH /users/me/ai-processing-consent', { token, body })
  service.close()
  return answer.data
}
const mei = await agreedAccount()
const undecided = { ...mei, aiProcessingConsentAt: null, aiProcessingConsentVersion: null }

beforeEach(clearKeyValue)

test('only an agreement to these very terms counts, until it is revoked', () => {
  expect(hasCurrentAiProcessingConsent(mei)).toBe(true)
  const others: (User | undefined)[] = [
    undefined,
    undecided,
    { ...mei, aiProcessingConsentRevokedAt: '2026-03-01T08:00:00Z' },
    { ...mei, aiProcessingConsentVendors: 'volcengine' },
    { ...mei, aiProcessingConsentVersion: '2025' },
  ]
  expect(others.filter(hasCurrentAiProcessingConsent)).toEqual([])
})

test('the device remembers one agreement, and whose it is', async () => {
  await cacheAiProcessingConsent(mei)
  expect(await hasCachedAiProcessingConsent(mei.id)).toBe(true)
  expect(await hasCachedAiProcessingConsent('ben')).toBe(false)
  expect(await hasCachedAiProcessingConsent()).toBe(true)
  expect(await hasCachedAiSummaryConsent(mei.id)).toBe(false)
  await cacheAiProcessingConsent({ ...undecided, id: 'ben' })
  expect(await hasCachedAiProcessingConsent('ben')).toBe(true)
  expect(await hasCachedAiProcessingConsent(mei.id)).toBe(false)
  await clearCachedAiProcessingConsent()
  expect(await hasCachedAiProcessingConsent()).toBe(false)
})

test.each(['{', 'null', '[]', '7'])('a memory that says %s is dropped', async (text) => {
  await keyValue.set('ai_processing_consent_v1', text)
  expect(await hasCachedAiProcessingConsent()).toBe(false)
  expect(await keyValue.get('ai_processing_consent_v1')).toBeNull()
})

test('what was revoked on another phone beats what this one remembers', async () => {
  expect(await confirmAiProcessingConsent(undecided)).toBe(false)
  expect(await confirmAiProcessingConsent(mei)).toBe(true)
  expect(await confirmAiProcessingConsent(undecided)).toBe(true)
  const revoked = { ...mei, aiProcessingConsentRevokedAt: '2026-03-01T08:00:00Z' }
  expect(await confirmAiProcessingConsent(revoked)).toBe(false)
})

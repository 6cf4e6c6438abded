import { expect, test } from 'vitest'
import {
  assertLegacyRecoveryAllowsBackup,
  assertLegacyRecoveryEmptyRead,
  getLegacyRecoveryStatus,
  legacyRecoveryRevision,
  publishLegacyRecovery,
  setLegacyRecoveryStatus,
  subscribeLegacyRecovery,
} from '@/store/legacy-recovery-status'

const INCOMPLETE = 'LEGACY_RECOVERY_INCOMPLETE'

test('the gates hold back only accounts whose recovery is known to be unfinished', () => {
  expect(getLegacyRecoveryStatus(null)).toBeNull()
  assertLegacyRecoveryAllowsBackup('ana')
  assertLegacyRecoveryEmptyRead('ana', 0)

  for (const phase of ['reading', 'incomplete'] as const) {
    setLegacyRecoveryStatus('ana', { phase, unresolved: 1 })
    expect(() => assertLegacyRecoveryAllowsBackup('ana')).toThrow(INCOMPLETE)
    expect(() => assertLegacyRecoveryEmptyRead('ana', 0)).toThrow(INCOMPLETE)
    assertLegacyRecoveryEmptyRead('ana', 1)
  }
  assertLegacyRecoveryAllowsBackup('ben')

  setLegacyRecoveryStatus('ana', { phase: 'complete', unresolved: 0 })
  assertLegacyRecoveryAllowsBackup('ana')
})

test('what is lost for good holds back nothing', () => {
  setLegacyRecoveryStatus('ana', { phase: 'incomplete', unresolved: 2, lasting: 2 })
  assertLegacyRecoveryAllowsBackup('ana')
  assertLegacyRecoveryEmptyRead('ana', 0)

  setLegacyRecoveryStatus('ana', { phase: 'incomplete', unresolved: 3, lasting: 2 })
  expect(() => assertLegacyRecoveryAllowsBackup('ana')).toThrow(INCOMPLETE)
})

test('a publication moves the revision before it tells each listener once', () => {
  const before = legacyRecoveryRevision()
  const seen: string[] = []
  const listener = (userId: string) => {
    seen.push(`${userId} at ${legacyRecoveryRevision() - before}`)
  }
  subscribeLegacyRecovery(listener)
  const unsubscribe = subscribeLegacyRecovery(listener)
  publishLegacyRecovery('ana')
  unsubscribe()
  publishLegacyRecovery('ana')
  expect(seen).toEqual(['ana at 1'])
  expect(legacyRecoveryRevision()).toBe(before + 2)
})

import { expect, test } from 'vitest'
import {
  assertAccountSession,
  captureAccountSession,
  changeAccountSession,
} from '@/store/account-session'

const CHANGED = 'LOCAL_DB_ACCOUNT_CHANGED'

test('a session holds until the account changes, and never again', () => {
  const beforeSignIn = captureAccountSession()
  expect(() => assertAccountSession(beforeSignIn)).toThrow(CHANGED)

  changeAccountSession('ana')
  const session = captureAccountSession()
  assertAccountSession(session)
  assertAccountSession(session, 'ana')
  for (const other of ['ben', '', null, undefined])
    expect(() => assertAccountSession(session, other)).toThrow(CHANGED)

  changeAccountSession('ben')
  expect(() => assertAccountSession(session)).toThrow(CHANGED)
  changeAccountSession('ana')
  expect(() => assertAccountSession(session)).toThrow(CHANGED)
  assertAccountSession(captureAccountSession())
})

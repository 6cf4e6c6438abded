import { mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { beforeEach, expect, test } from 'vitest'
import { call } from './call.ts'
import { createService, type Service } from './service.ts'

const minute = 60_000
const email = 'mei@example.org'

let time: number
let service: Service

beforeEach(() => {
  time = Date.parse('2026-03-01T08:00:00Z')
  service = createService({ databaseFile: ':memory:', now: () => time })
  return () => service.close()
})

async function requestCode(address = email) {
  const { status } = await call(service, 'POST /auth/email/request-code', {
    body: { email: address },
  })
  expect(status).toBe(204)
  return service.lastSignInCode(address)
}

const verify = (code: string, address = email) =>
  call(service, 'POST /auth/email/verify', { body: { email: address, code } })

const renew = (refreshToken: string) =>
  call(service, 'POST /auth/refresh', { body: { refreshToken } })

const askForMe = async (token: string) => (await call(service, 'GET /auth/me', { token })).status

const wrong = (code: string) => (code === '000000' ? '000001' : '000000')

test('leads from a code to tokens, over their end to new ones and to the logout', async () => {
  await call(service, 'POST /auth/email/request-code', { body: { email: ' Mei@Example.org ' } })
  const signedIn = await verify(service.lastSignInCode(email))
  expect(signedIn.status).toBe(200)
  expect(Object.keys(signedIn.data)).toEqual(['accessToken', 'refreshToken'])
  const { accessToken, refreshToken } = signedIn.data
  const me = await call(service, 'GET /auth/me', { token: accessToken })
  expect(me.data).toEqual({
    id: expect.stringMatching(/^[A-Za-z0-9_-]{1,128}$/),
    email,
    emailLoginAddress: email,
    cloudBackupEnabled: false,
    aiProcessingConsentAt: null,
    aiProcessingConsentVersion: '',
    aiProcessingConsentVendors: '',
    aiProcessingConsentRevokedAt: null,
    aiSummaryConsentAt: null,
    aiSummaryConsentVersion: '',
    aiSummaryConsentVendors: '',
    aiSummaryConsentRevokedAt: null,
  })

  time += 60 * minute
  expect(await askForMe(accessToken)).toBe(401)
  const renewed = await renew(refreshToken)
  expect(Object.keys(renewed.data)).toEqual(['accessToken', 'refreshToken'])
  expect((await call(service, 'GET /auth/me', { token: renewed.data.accessToken })).data).toEqual(
    me.data,
  )

  const { status } = await call(service, 'POST /auth/logout', {
    body: { refreshToken: renewed.data.refreshToken },
  })
  expect(status).toBe(204)
  expect(await askForMe(renewed.data.accessToken)).toBe(401)
  expect((await renew(renewed.data.refreshToken)).status).toBe(401)
})

test('takes no token for the other kind', async () => {
  const { accessToken, refreshToken } = service.signIn(email)
  expect(await askForMe(refreshToken)).toBe(401)
  expect((await renew(accessToken)).status).toBe(401)
})

test('renews again when the answer was lost, but ends a session whose token is used twice', async () => {
  const first = service.signIn(email)
  const elsewhere = service.signIn(email)
  await renew(first.refreshToken)
  time += minute
  const repeated = await renew(first.refreshToken)
  expect(repeated.status).toBe(200)

  time += 1
  expect((await renew(first.refreshToken)).status).toBe(401)
  expect((await renew(repeated.data.refreshToken)).status).toBe(401)
  expect(await askForMe(repeated.data.accessToken)).toBe(401)
  expect(await askForMe(elsewhere.accessToken)).toBe(200)
})

test.for<[string, () => Promise<string>]>([
  ['a wrong code', async () => wrong(await requestCode())],
  [
    'a code after ten minutes',
    async () => {
      const code = await requestCode()
      time += 10 * minute
      return code
    },
  ],
  [
    'a code that was used',
    async () => {
      const code = await requestCode()
      await verify(code)
      return code
    },
  ],
  [
    'the right code after five wrong ones',
    async () => {
      const code = await requestCode()
      for (let i = 0; i < 5; i += 1) await verify(wrong(code))
      return code
    },
  ],
  ['the code of another address', () => requestCode('lan@example.org')],
])('refuses %s', async ([, prepare]) => {
  const answer = await verify(await prepare())
  expect(answer).toMatchObject({ status: 400, data: { code: 'CODE_INVALID' } })
})

test('sends five codes to an address in ten minutes, and more once somebody signed in', async () => {
  for (let i = 0; i < 5; i += 1) {
    await requestCode()
    time += minute
  }
  const refused = await call(service, 'POST /auth/email/request-code', { body: { email } })
  expect(refused).toMatchObject({ status: 429, data: { code: 'TOO_MANY_CODES', retryAfter: 300 } })
  expect(refused.headers.get('retry-after')).toBe('300')

  expect((await verify(service.lastSignInCode(email))).status).toBe(200)
  await requestCode()
})

test('forgets a deleted account and makes a new one for its address', async () => {
  const { accessToken: token, refreshToken } = service.signIn(email)
  const before = await call(service, 'PATCH /users/me/ai-summary-consent', {
    token,
    body: { enabled: true },
  })
  expect((await call(service, 'DELETE /auth/me', { token })).status).toBe(204)
  expect(await askForMe(token)).toBe(401)
  expect((await renew(refreshToken)).status).toBe(401)

  const again = service.signIn(email)
  const after = await call(service, 'GET /auth/me', { token: again.accessToken })
  expect(after.data.id).not.toBe(before.data.id)
  expect(after.data.aiSummaryConsentAt).toBeNull()
})

test('keeps the switches of one account', async () => {
  const { accessToken: token } = service.signIn(email)
  const other = service.signIn('lan@example.org')
  const change = async (setting: string, enabled: boolean) =>
    (await call(service, `PATCH /users/me/${setting}`, { token, body: { enabled } })).data

  expect(await change('cloud-backup', true)).toMatchObject({ cloudBackupEnabled: true })
  expect(await change('ai-processing-consent', true)).toMatchObject({
    cloudBackupEnabled: true,
    aiProcessingConsentAt: '2026-03-01T08:00:00.000Z',
    aiProcessingConsentVendors: 'volcengine,deepseek',
    aiProcessingConsentRevokedAt: null,
    aiSummaryConsentAt: null,
  })
  time += minute
  expect(await change('ai-processing-consent', false)).toMatchObject({
    aiProcessingConsentAt: '2026-03-01T08:00:00.000Z',
    aiProcessingConsentRevokedAt: '2026-03-01T08:01:00.000Z',
  })
  expect(await change('ai-processing-consent', true)).toMatchObject({
    aiProcessingConsentAt: '2026-03-01T08:01:00.000Z',
    aiProcessingConsentRevokedAt: null,
  })
  expect(await change('cloud-backup', false)).toMatchObject({ cloudBackupEnabled: false })
  expect((await call(service, 'GET /auth/me', { token: other.accessToken })).data).toMatchObject({
    cloudBackupEnabled: false,
    aiProcessingConsentAt: null,
  })
})

test('binds an address that was proven and is free', async () => {
  const { accessToken: token } = service.signIn(email)
  service.signIn('lan@example.org')
  const bind = async (address: string, code: string) => {
    const body = { email: address, code }
    const { status, data } = await call(service, 'POST /account/email/bind', { token, body })
    return [status, data.code ?? data]
  }

  const code = await requestCode('new@example.org')
  expect(await bind('new@example.org', wrong(code))).toEqual([400, 'CODE_INVALID'])
  expect(await bind('lan@example.org', await requestCode('lan@example.org'))).toEqual([
    409,
    'EMAIL_IN_USE',
  ])
  const { data: before } = await call(service, 'GET /auth/me', { token })
  expect(before.emailLoginAddress).toBe(email)

  expect(await bind('new@example.org', code)).toEqual([
    200,
    { emailLoginAddress: 'new@example.org' },
  ])
  const { data: signedIn } = await verify(await requestCode('new@example.org'), 'new@example.org')
  const { data: after } = await call(service, 'GET /auth/me', { token: signedIn.accessToken })
  expect(after).toEqual({
    ...before,
    email: 'new@example.org',
    emailLoginAddress: 'new@example.org',
  })
})

test('survives a restart and writes no code or token down', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'service-'))
  const databaseFile = join(folder, 'data', 'service.db')
  service.close()
  service = createService({ databaseFile })
  const secrets = [await requestCode('lan@example.org'), ...Object.values(service.signIn(email))]
  service.close()
  const stored = readdirSync(join(folder, 'data'))
    .map((name) => readFileSync(join(folder, 'data', name), 'latin1'))
    .join('')
  expect(stored).toContain(email)
  for (const secret of secrets) expect(stored).not.toContain(secret)

  service = createService({ databaseFile })
  expect(await askForMe(secrets[1] ?? '')).toBe(200)
  rmSync(folder, { recursive: true })
})

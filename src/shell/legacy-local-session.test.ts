import { beforeAll, beforeEach, expect, it } from 'vitest'
import { tokenStorage } from '@/account/token-storage'
import { databases } from '@/platform/database'
import { keyValue } from '@/platform/key-value'
import { readLegacyLocalSession } from '@/shell/legacy-local-session'

const encode = (part: object) => Buffer.from(JSON.stringify(part)).toString('base64url')
const makeToken = ({ alg = 'HS256', sub = 'mei' as unknown } = {}) =>
  `${encode({ alg })}.${encode({ sub, name: '美' })}.signature`

beforeAll(async () => {
  const db = await databases.open('tidewell_mei.db')
  await db.exec('CREATE TABLE any_table (id)')
  await db.close()
})
beforeEach(() => keyValue.set('onboarding_seen_v1:mei', 'true'))

it('knows the account by its token', async () => {
  await tokenStorage.save(makeToken())
  expect(await readLegacyLocalSession(makeToken())).toEqual({ id: 'mei', email: null })
  await keyValue.remove('onboarding_seen_v1:mei')
  expect(await readLegacyLocalSession(makeToken())).toBeNull()
})

it.each([
  ['is signed in another way', makeToken({ alg: 'none' })],
  ['names an account that is not on this phone', makeToken({ sub: 'ben' })],
  ['names another file', makeToken({ sub: '../mei' })],
  ['names nobody', makeToken({ sub: null })],
  ['has two parts', makeToken().replace('.signature', '')],
  ['is opaque', 'token'],
])('knows nobody when the token %s', async (_, token) => {
  await tokenStorage.save(token)
  expect(await readLegacyLocalSession(token)).toBeNull()
})

it('knows nobody once another token is stored', async () => {
  await tokenStorage.save('another')
  expect(await readLegacyLocalSession(makeToken())).toBeNull()
})

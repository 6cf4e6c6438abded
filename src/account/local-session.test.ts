import { expect, it } from 'vitest'
import { clearLocalSession, readLocalSession, rememberLocalSession } from '@/account/local-session'
import { keyValue } from '@/platform/key-value'
import { breakSecureStore, secureStore } from '@/platform/secure-store.node'

const key = 'local_journal_session_v1'

it('knows the account of the token that it was remembered for', async () => {
  const mei = { id: 'mei', email: 'mei@example.org', cloudBackupEnabled: true }
  await rememberLocalSession('token', mei)
  expect(await readLocalSession('token')).toEqual(mei)
  expect(await readLocalSession('another')).toBeNull()
  breakSecureStore()
  expect(await readLocalSession('token')).toBeNull()
  breakSecureStore(null)
  await clearLocalSession()
  expect(await readLocalSession('token')).toBeNull()
})

it('reads the record of an older version, and none that it cannot trust', async () => {
  await rememberLocalSession('token', { id: 'mei' })
  const record = JSON.parse((await secureStore.get(key))!)
  await secureStore.remove(key)
  await keyValue.set(key, JSON.stringify(record))
  expect(await readLocalSession('token')).toEqual({ id: 'mei', email: null })
  expect(await keyValue.get(key)).toBeNull()

  const odd = [{ version: 2 }, { id: '../ben' }, { id: 'x'.repeat(129) }, { id: 7 }]
  const texts = odd.map((changes) => JSON.stringify({ ...record, ...changes }))
  for (const text of [...texts, 'null', '{']) {
    await secureStore.set(key, text)
    expect(await readLocalSession('token'), `with ${text}`).toBeNull()
  }
})

import { beforeEach, expect, it } from 'vitest'
import { tokenStorage } from '@/account/token-storage'
import { clearKeyValue, keyValue } from '@/platform/key-value.node'
import { breakSecureStore, clearSecureStore, secureStore } from '@/platform/secure-store.node'

beforeEach(() => {
  clearKeyValue()
  clearSecureStore()
})

it.each([
  ['the first versions', ['auth_token']],
  ['versions without a secure store', ['auth_access_token', 'auth_refresh_token']],
])('moves the tokens of %s out of the plain store', async (_, keys) => {
  for (const key of keys) await keyValue.set(key, 'old')

  breakSecureStore()
  expect(await tokenStorage.get()).toBe('old')
  expect(await keyValue.keys()).toEqual(keys)

  breakSecureStore(null)
  expect(await tokenStorage.get()).toBe('old')
  await tokenStorage.getRefresh()
  expect(await keyValue.keys()).toEqual([])
  expect(await secureStore.get('auth_access_token')).toBe('old')
})

it('leaves nothing of older tokens behind, whether new ones come or none', async () => {
  for (const change of [() => tokenStorage.save('new', 'new'), tokenStorage.clear]) {
    for (const key of ['auth_token', 'auth_access_token', 'auth_refresh_token'])
      await keyValue.set(key, 'old')
    await change()
    expect(await keyValue.keys()).toEqual([])
  }
  expect(await tokenStorage.get()).toBeNull()
  expect(await tokenStorage.getRefresh()).toBeNull()
})

it('tells when tokens cannot be stored', async () => {
  breakSecureStore()
  await expect(tokenStorage.save('a', 'r')).rejects.toThrow('SECURE_STORE_BROKEN')
  await expect(tokenStorage.clear()).resolves.toBeUndefined()
})

it('keeps a sign-out that falls into the storing of new tokens', async () => {
  await Promise.all([tokenStorage.save('a', 'r'), tokenStorage.clear()])
  expect([await tokenStorage.get(), await tokenStorage.getRefresh()]).toEqual([null, null])
})

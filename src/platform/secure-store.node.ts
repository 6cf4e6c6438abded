import type { SecureStore } from '@/platform/secure-store.types'

const secrets = new Map<string, string>()
let failure: Error | null = null

async function reach(key: string) {
  if (failure) throw failure
  if (!/^[\w.-]+$/.test(key)) throw new Error('SECURE_STORE_KEY')
}

export const secureStore: SecureStore = {
  async get(key) {
    await reach(key)
    return secrets.get(key) ?? null
  },
  async set(key, value) {
    await reach(key)
    secrets.set(key, value)
  },
  async remove(key) {
    await reach(key)
    secrets.delete(key)
  },
}

/** Empties the store and makes it work again. */
export function clearSecureStore() {
  secrets.clear()
  failure = null
}

/** Lets every use fail, as when the phone's key store is broken; null makes it work again. */
export function breakSecureStore(error: Error | null = new Error('SECURE_STORE_BROKEN')) {
  failure = error
}

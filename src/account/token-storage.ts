import { keyValue } from '@/platform/key-value'
import { secureStore } from '@/platform/secure-store'

const accessKey = 'auth_access_token'
const refreshKey = 'auth_refresh_token'
/** The one token of the first versions, which lay in the plain store. */
const firstVersionsKey = 'auth_token'

/** Reads a secret, and moves it out of the plain store when an older version left it there. */
export async function readSecret(key: string, plainKey = key): Promise<string | null> {
  const secret = await secureStore.get(key).catch(() => null)
  if (secret) return secret
  const plain = await keyValue.get(plainKey)
  if (!plain) return null
  // A store that refuses to write must not sign anyone out: the next read tries again.
  await secureStore.set(key, plain).then(
    () => keyValue.remove(plainKey),
    () => {},
  )
  return plain
}

async function removePlainCopies() {
  await Promise.all([accessKey, refreshKey, firstVersionsKey].map((key) => keyValue.remove(key)))
}

export const tokenStorage = {
  async save(accessToken: string, refreshToken?: string | null) {
    await secureStore.set(accessKey, accessToken)
    if (refreshToken) await secureStore.set(refreshKey, refreshToken)
    await removePlainCopies()
  },

  async clear() {
    await Promise.all([
      secureStore.remove(accessKey).catch(() => {}),
      secureStore.remove(refreshKey).catch(() => {}),
      removePlainCopies(),
    ])
  },

  async get(): Promise<string | null> {
    return (await readSecret(accessKey)) ?? (await readSecret(accessKey, firstVersionsKey))
  },

  getRefresh(): Promise<string | null> {
    return readSecret(refreshKey)
  },
}

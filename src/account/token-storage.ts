import { keyValue } from '@/platform/key-value'
import { secureStore } from '@/platform/secure-store'
import { createQueue } from '@/store/write-queue'

const accessKey = 'auth_access_token'
const refreshKey = 'auth_refresh_token'
/** The one token of the first versions, which lay in the plain store. */
const firstVersionsKey = 'auth_token'

export interface StoredTokens {
  accessToken: string | null
  refreshToken: string | null
}

/** What the service gives; without a refresh token the stored one stays. */
export interface NewTokens {
  accessToken: string
  refreshToken?: string | null
}

/** Changes take turns: else a renewal that ends during a sign-out could bring the tokens back. */
const inTurn = createQueue()

/** Reads a secret, and moves it out of the plain store when an older version left it there. */
export async function readSecret(key: string, plainKey = key): Promise<string | null> {
  const secret = await secureStore.get(key).catch(() => null)
  if (secret) return secret
  const plain = await keyValue.get(plainKey)
  if (!plain) return null
  // A store that refuses to write must not sign anyone out: the next read tries again.
  await secureStore
    .set(key, plain)
    .then(() => keyValue.remove(plainKey))
    .catch(() => {})
  return plain
}

async function write({ accessToken, refreshToken }: NewTokens) {
  // The refresh token first: should the app end here, the new one renews and the spent one would not.
  if (refreshToken) await secureStore.set(refreshKey, refreshToken)
  await secureStore.set(accessKey, accessToken)
  await removePlainCopies()
}

async function removeAll() {
  await Promise.all([
    secureStore.remove(accessKey).catch(() => {}),
    secureStore.remove(refreshKey).catch(() => {}),
    removePlainCopies(),
  ])
}

async function removePlainCopies() {
  await Promise.all([accessKey, refreshKey, firstVersionsKey].map((key) => keyValue.remove(key)))
}

export const tokenStorage = {
  async get(): Promise<string | null> {
    return (await readSecret(accessKey)) ?? (await readSecret(accessKey, firstVersionsKey))
  },

  getRefresh(): Promise<string | null> {
    return readSecret(refreshKey)
  },

  save(accessToken: string, refreshToken?: string | null): Promise<void> {
    return inTurn(() => write({ accessToken, refreshToken }))
  },

  clear(): Promise<void> {
    return inTurn(removeAll)
  },

  /** Puts new tokens, or none, in the place of these; false when others have been stored since. */
  replace(known: StoredTokens, tokens: NewTokens | null): Promise<boolean> {
    return inTurn(async () => {
      if ((await tokenStorage.get()) !== known.accessToken) return false
      if ((await tokenStorage.getRefresh()) !== known.refreshToken) return false
      await (tokens ? write(tokens) : removeAll())
      return true
    })
  },
}

import { readSecret, tokenStorage } from '@/account/token-storage'
import { digest } from '@/platform/digest'
import { keyValue } from '@/platform/key-value'
import { secureStore } from '@/platform/secure-store'
import { isAccountId } from '@/store/account-id'

const key = 'local_journal_session_v1'

/** The account that the service confirmed for the stored access token. */
export interface LocalSession {
  id: string
  email: string | null
  /** Whether the record is kept alike at the service; unknown where an older version remembered the account. */
  cloudBackupEnabled?: boolean
}

/** Lets the next start open this account's record before the service has answered. */
export async function rememberLocalSession(
  accessToken: string,
  account: Pick<LocalSession, 'id' | 'cloudBackupEnabled'> & { email?: string | null },
) {
  const tokenHash = await digest.sha256(accessToken)
  const { id, email = null, cloudBackupEnabled } = account
  const session = { version: 1, tokenHash, id, email, cloudBackupEnabled }
  await secureStore.set(key, JSON.stringify(session))
}

export async function readLocalSession(accessToken: string): Promise<LocalSession | null> {
  try {
    const stored = await readSecret(key)
    if (!stored) return null
    const { version, tokenHash, id, email, cloudBackupEnabled } = JSON.parse(stored)
    if (version !== 1 || !isAccountId(id)) return null
    if (tokenHash !== (await digest.sha256(accessToken))) return null
    return {
      id,
      email: typeof email === 'string' ? email : null,
      ...(typeof cloudBackupEnabled === 'boolean' && { cloudBackupEnabled }),
    }
  } catch {
    // Without a readable record the start asks the service, which is always right.
    return null
  }
}

/** The account as the service has told it last, maybe before this start. */
export async function readRememberedAccount() {
  const accessToken = await tokenStorage.get()
  return accessToken ? readLocalSession(accessToken) : null
}

export async function clearLocalSession() {
  await Promise.all([secureStore.remove(key).catch(() => {}), keyValue.remove(key).catch(() => {})])
}

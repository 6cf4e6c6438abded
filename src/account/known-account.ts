import type { User } from '@/account/auth-api'
import { type AccountSession, captureAccountSession } from '@/store/account-session'

type KnownAccount = Pick<User, 'emailLoginAddress'>

let known: { session: AccountSession; account: KnownAccount } | null = null

/** For screens that may open without network: what the service has told last of the account that is signed in. */
export const knownAccount = {
  get: () => (known?.session === captureAccountSession() ? known.account : undefined),
  /** The session is that in which the service was asked: by its answer somebody else may have signed in. */
  set(account: KnownAccount, session: AccountSession) {
    known = { session, account }
  },
}

import { service } from '@/account/service.fixture'
import { tokenStorage } from '@/account/token-storage'
import { getCurrentUserId } from '@/store/local-db'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

/** Signs a new account in, on the phone and at the service; gives its open record and its address. */
export async function signInAnew() {
  const db = await openNewRecord()
  const email = `${getCurrentUserId()}@example.org`
  const { accessToken, refreshToken } = service.signIn(email)
  await tokenStorage.save(accessToken, refreshToken)
  return { db, email }
}

import { authApi } from '@/account/auth-api'
import { tokenStorage } from '@/account/token-storage'
import { runImageTransfer } from '@/account/transfer-queues'
import { files } from '@/platform/files'
import type { Download } from '@/platform/files.types'
import { type AccountSession, assertAccountSession } from '@/store/account-session'

/** What the service says to somebody who isn't signed in. */
const REFUSED: Download = { status: 401, headers: {} }

/** Fetches what the service gives to its owner only. */
export async function downloadAsOwner(
  session: AccountSession,
  download: (headers: Record<string, string>) => Promise<Download>,
): Promise<Download> {
  const fetchIt = async (): Promise<Download> => {
    const token = await tokenStorage.get()
    assertAccountSession(session)
    return token ? download({ Authorization: `Bearer ${token}` }) : REFUSED
  }
  const answer = await fetchIt()
  if (answer.status !== 401 || answer === REFUSED) return answer
  // Any other request renews a token that has run out.
  await authApi.me()
  return fetchIt()
}

/** Fetches an image of the person's own. It waits for its turn; `onStart` tells that it has come. */
export const downloadOwnImage = (
  session: AccountSession,
  address: string,
  to: string,
  onStart?: () => Promise<unknown>,
) =>
  downloadAsOwner(session, (headers) =>
    runImageTransfer(async () => {
      await onStart?.()
      return files.download(address, to, { headers })
    }),
  )

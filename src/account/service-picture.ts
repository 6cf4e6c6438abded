import { useEffect, useState } from 'react'
import { API_BASE_URL } from '@/account/service-address'
import { files } from '@/platform/files'
import { LOOSE_PICTURES } from '@/platform/loose-pictures'
import { random } from '@/platform/random'

/**
 * Where a picture can be read: one of the service, which shows it to its owner only, is fetched into a file that
 * goes again with the screen. Null until it is there. Anything else stays where it is and gets no token.
 */
export function useServicePicture(address: string | null, token: string | null | undefined) {
  const authorization =
    token && address?.startsWith(`${API_BASE_URL}/`) ? `Bearer ${token}` : undefined
  const [fetched, setFetched] = useState<{ address: string; uri: string } | null>(null)
  useEffect(() => {
    if (!address || !authorization) return
    const uri = LOOSE_PICTURES + random.uuid()
    const leaving = new AbortController()
    const options = { headers: { Authorization: authorization }, signal: leaving.signal }
    const fetching = files.download(address, uri, options).then(
      ({ status }) => status === 200,
      () => false,
    )
    void fetching.then((isThere) => {
      // Without the picture its view fails at the address, and says so.
      if (!leaving.signal.aborted) setFetched({ address, uri: isThere ? uri : address })
    })
    return () => {
      leaving.abort()
      // What can't be removed now goes at the next start.
      void fetching.then(() => files.remove(uri)).catch(() => {})
    }
  }, [address, authorization])
  if (!authorization) return address
  return fetched?.address === address ? fetched.uri : null
}

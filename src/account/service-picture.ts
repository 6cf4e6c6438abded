import { useEffect, useState } from 'react'
import { addressAtService } from '@/account/address-at-service'
import { API_BASE_URL } from '@/account/service-address'
import { downloadAsOwner } from '@/account/service-download'
import { files } from '@/platform/files'
import { LOOSE_PICTURES } from '@/platform/loose-pictures'
import { random } from '@/platform/random'
import { captureAccountSession } from '@/store/account-session'

/**
 * The address of a picture that a record names, often by its path at the service. Read as a browser reads it, for
 * joined as texts the two could make the address of another server. Null for what is none.
 */
export function pictureAddress(named: string | null | undefined) {
  if (!named || named.startsWith('file:')) return named || null
  return URL.canParse(named, API_BASE_URL) ? new URL(named, API_BASE_URL).href : null
}

/**
 * Where a picture can be read: one of the service, which shows it to its owner only, is fetched into a file that
 * goes again with the screen. Null until it is there. Anything else stays where it is and gets no token.
 */
export function useServicePicture(address: string | null) {
  const isAtService =
    address !== null && URL.canParse(address) && addressAtService(address) !== null
  const [fetched, setFetched] = useState<{ address: string; uri: string } | null>(null)
  useEffect(() => {
    if (!address || !isAtService) return
    const uri = LOOSE_PICTURES + random.uuid()
    const leaving = new AbortController()
    const { signal } = leaving
    const fetching = downloadAsOwner(captureAccountSession(), (headers) =>
      files.download(address, uri, { headers, signal }),
    ).then(
      ({ status }) => status === 200,
      () => false,
    )
    void fetching.then((isThere) => {
      // Without the picture its view fails at the address, and says so.
      if (!signal.aborted) setFetched({ address, uri: isThere ? uri : address })
    })
    return () => {
      leaving.abort()
      // What can't be removed now goes at the next start.
      void fetching.then(() => files.remove(uri)).catch(() => {})
    }
  }, [address, isAtService])
  if (!isAtService) return address
  return fetched?.address === address ? fetched.uri : null
}

import { useEffect, useRef } from 'react'
import { files } from '@/platform/files'

/** Removes pictures that no screen needs any more. What the record keeps lies elsewhere and stays. */
export async function discardPictures(uris: readonly string[]) {
  for (const uri of new Set(uris)) {
    if (!uri.startsWith(files.cacheDirectory)) continue
    await files.remove(uri).catch(() => {
      // The system empties this directory, too.
    })
  }
}

/** The pictures that a screen was given go when it is left, unless it has handed them on. */
export function useOwnedPictures(uris: readonly string[]) {
  const owned = useRef(uris)
  const handedOn = useRef(false)
  useEffect(() => {
    owned.current = uris
  })
  useEffect(
    () => () => {
      if (!handedOn.current) void discardPictures(owned.current)
    },
    [],
  )
  return {
    handOn() {
      handedOn.current = true
    },
  }
}

import { useEffect, useState } from 'react'
import { files } from '@/platform/files'

/** The address under which an image view finds a stored file; null until it is known. */
export function useViewUri(uri: string | null): string | null {
  const [found, setFound] = useState<{ uri: string; viewUri: string } | null>(null)
  useEffect(() => {
    if (!uri) return
    let isWanted = true
    void files
      .toViewUri(uri)
      // The view then fails to load it, and says so.
      .catch(() => uri)
      .then((viewUri) => {
        if (isWanted) setFound({ uri, viewUri })
      })
    return () => {
      isWanted = false
    }
  }, [uri])
  return found?.uri === uri ? found.viewUri : null
}

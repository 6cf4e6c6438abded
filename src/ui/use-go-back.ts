import { type Href, useRouter } from 'expo-router'
import { useCallback } from 'react'

/** Leaves the screen: to the one before it, or to the one above it where the app was opened right here. */
export function useGoBack(above: Href = '/') {
  const router = useRouter()
  return useCallback(() => {
    if (router.canGoBack()) router.back()
    else router.replace(above)
  }, [router, above])
}

import { useRouter } from 'expo-router'
import { useCallback } from 'react'

/** Leaves the screen: to the one before it, or to the first one where the app was opened right here. */
export function useGoBack() {
  const router = useRouter()
  return useCallback(() => {
    if (router.canGoBack()) router.back()
    else router.replace('/')
  }, [router])
}

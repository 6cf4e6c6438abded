import { useRouter } from 'expo-router'
import { use, useCallback } from 'react'
import { ScreenAbove } from '@/ui/screen-place'

/** Leaves the screen: to the one before it, or to the one above it where the app was opened right here. */
export function useGoBack() {
  const router = useRouter()
  const above = use(ScreenAbove)
  return useCallback(() => {
    if (router.canGoBack()) router.back()
    else router.replace(above)
  }, [router, above])
}

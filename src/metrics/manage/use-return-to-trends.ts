import { useRouter } from 'expo-router'
import { useCallback } from 'react'

/** To the list of all trends, which lies below whatever was opened from it. */
export function useReturnToTrends() {
  const router = useRouter()
  return useCallback(
    () => router.dismissTo({ pathname: '/(tabs)/metrics', params: { page: 'allTrends' } }),
    [router],
  )
}

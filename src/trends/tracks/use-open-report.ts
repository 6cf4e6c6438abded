import { useRouter } from 'expo-router'
import { useCallback } from 'react'

/** Leads to a report, where its photo and all its results are. */
export function useOpenReport() {
  const router = useRouter()
  return useCallback(
    (id: string) => router.navigate({ pathname: '/report/[id]', params: { id } }),
    [router],
  )
}

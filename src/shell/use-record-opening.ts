import { useEffect, useReducer, useState } from 'react'
import { getDb } from '@/store/local-db'

/**
 * Opens the record as soon as there is an account, so that the first screen finds it open. Tells when
 * another window of the browser holds its files; any other failure is for the screens that read.
 */
export function useRecordOpening(userId: string | null) {
  const [attempt, retry] = useReducer((count: number) => count + 1, 0)
  const [isElsewhere, setElsewhere] = useState(false)

  useEffect(() => {
    if (!userId) return
    let isCurrent = true
    const settle = (error?: unknown) => {
      if (isCurrent)
        setElsewhere(error instanceof Error && error.message === 'DATABASE_OPEN_ELSEWHERE')
    }
    getDb().then(() => settle(), settle)
    return () => {
      isCurrent = false
    }
  }, [userId, attempt])

  return { isElsewhere: isElsewhere && userId !== null, retry }
}

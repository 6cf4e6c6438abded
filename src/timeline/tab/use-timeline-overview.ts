import { useFocusEffect } from 'expo-router'
import { useCallback, useEffect, useRef, useState } from 'react'
import { assertAccountSession, captureAccountSession } from '@/store/account-session'
import { subscribeRecordSyncChanges } from '@/store/backup-signals'
import { subscribeLegacyRecovery } from '@/store/legacy-recovery-status'
import { consumeDirty, subscribeDirty } from '@/store/view-dirty-flags'
import { getTimelineTabOverview, peekTimelineTabOverview } from '@/timeline/tab/timeline-overview'
import { useLocalReadRetry } from '@/ui/local-read-retry'

/** What the tab shows, kept up with all that changes it; null until it was read once. */
export function useTimelineOverview() {
  const session = captureAccountSession()
  const [overview, setOverview] = useState(peekTimelineTabOverview)
  const [hasFailed, setFailed] = useState(false)
  const hasLoaded = useRef(overview !== null)
  const isFirstFocus = useRef(overview !== null)

  const readAgain = useRef(() => {})
  const reload = useCallback(() => readAgain.current(), [])
  const retry = useLocalReadRetry(reload, `${session.userId}:${session.generation}`)

  useEffect(() => {
    let isMounted = true
    let isReading = false
    let isWaiting = false

    /**
     * One read runs and at most one waits for it. Sync tells of each picture that it brings: each read that
     * ends is shown, however many changes have come since it began.
     */
    async function read(options?: { force: boolean }) {
      if (isReading) {
        isWaiting = true
        return
      }
      isReading = true
      const begunIn = captureAccountSession()
      try {
        const loaded = await getTimelineTabOverview(options)
        assertAccountSession(begunIn)
        if (isMounted) {
          hasLoaded.current = true
          setOverview(loaded)
          setFailed(false)
          retry.succeeded()
        }
      } catch {
        // What another account left behind is nobody's failure.
        if (isMounted && captureAccountSession() === begunIn) {
          setFailed(true)
          retry.failed()
        }
      }
      isReading = false
      if (isWaiting && isMounted) {
        isWaiting = false
        void read({ force: true })
      }
    }

    readAgain.current = () => void read({ force: true })
    void read()
    const unsubscribe = [
      subscribeRecordSyncChanges(readAgain.current),
      subscribeLegacyRecovery((userId) => {
        if (userId === captureAccountSession().userId) readAgain.current()
      }),
    ]
    return () => {
      isMounted = false
      for (const stop of unsubscribe) stop()
    }
  }, [retry])

  useFocusEffect(
    useCallback(() => {
      if (hasLoaded.current) {
        const hasChanged = consumeDirty('timeline')
        if (hasChanged || !isFirstFocus.current) readAgain.current()
        isFirstFocus.current = false
      }
      return subscribeDirty('timeline', () => readAgain.current())
    }, []),
  )

  return { overview, hasFailed, reload }
}

import { useFocusEffect } from 'expo-router'
import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { buildGroupsFromOverview, isBeingRead } from '@/capture/upload-tab/paper-groups'
import {
  getUploadTabOverview,
  peekUploadTabOverview,
  refreshServerReports,
  subscribeUploadTabOverview,
} from '@/capture/upload-tab/upload-overview'
import { appState } from '@/platform/app-state'
import { repeatUntilDone } from '@/review/draft/report-polling'
import { captureAccountSession } from '@/store/account-session'
import { requestCloudBackupSync, subscribeRecordSyncChanges } from '@/store/backup-signals'
import { subscribeLegacyRecovery } from '@/store/legacy-recovery-status'
import { useLocalReadRetry } from '@/ui/local-read-retry'

/** What the Upload tab lists, kept up with all that changes it; null until it was read once. */
export function useUploadGroups() {
  const session = captureAccountSession()
  const [overview, setOverview] = useState(peekUploadTabOverview)
  const [hasFailed, setFailed] = useState(false)
  const [isRefreshing, setRefreshing] = useState(false)
  const [reloads, setReloads] = useState(0)
  const reload = useCallback(() => setReloads((count) => count + 1), [])
  const retry = useLocalReadRetry(reload, String(session.generation))
  const hasLoaded = useRef(overview !== null)

  useEffect(() => {
    let isLatest = true
    async function load() {
      try {
        const loaded = await getUploadTabOverview({ force: reloads > 0 })
        if (!isLatest) return
        hasLoaded.current = true
        setOverview(loaded)
        setFailed(false)
        retry.succeeded()
      } catch {
        if (!isLatest) return
        setFailed(true)
        retry.failed()
      }
      setRefreshing(false)
    }
    void load()
    return () => {
      isLatest = false
    }
  }, [reloads, retry])

  useEffect(() => {
    const reloadOwn = (userId: string) => {
      if (userId === session.userId) reload()
    }
    const subscriptions = [
      subscribeUploadTabOverview(setOverview),
      subscribeRecordSyncChanges(reloadOwn),
      subscribeLegacyRecovery(reloadOwn),
    ]
    return () => subscriptions.forEach((unsubscribe) => unsubscribe())
  }, [session, reload])

  useFocusEffect(
    useCallback(() => {
      if (hasLoaded.current) reload()
    }, [reload]),
  )

  const isReading = overview?.serverReports.some(isBeingRead) ?? false
  useFocusEffect(
    useCallback(() => {
      if (!isReading) return
      return repeatUntilDone(async () => {
        if (appState.isInForeground()) await refreshServerReports()
        return false
      })
    }, [isReading]),
  )

  return {
    groups: useMemo(() => overview && buildGroupsFromOverview(overview), [overview]),
    hasFailed,
    isRefreshing,
    reload,
    refresh() {
      setRefreshing(true)
      requestCloudBackupSync(session.userId, 'refresh')
      reload()
    },
  }
}

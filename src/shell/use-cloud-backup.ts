import { useFocusEffect } from 'expo-router'
import { useCallback, useState, useSyncExternalStore } from 'react'
import { authApi, type User } from '@/account/auth-api'
import type { LocalSession } from '@/account/local-session'
import {
  type CloudBackupStatus,
  getCloudBackupPresentation,
} from '@/backup-sync/cloud-backup-presentation'
import {
  getOnDemandSyncState,
  reconcileOnDemandSync,
  subscribeOnDemandSyncState,
} from '@/backup-sync/on-demand-sync'
import { isRecordSyncInitialized } from '@/backup-sync/record-sync-device'
import { getCloudBackupClientState } from '@/backup-sync/snapshots/client-state'
import { cloudBackupApi } from '@/backup-sync/snapshots/cloud-backup-api'
import { alerts } from '@/platform/alerts'
import { startup } from '@/shell/app'
import { captureAccountSession } from '@/store/account-session'
import { t } from '@/ui/locale'

interface Progress {
  isRecordSyncOn: boolean
  status: CloudBackupStatus | null
  lastPass: Awaited<ReturnType<typeof reconcileOnDemandSync>> | null
}

async function readProgress(userId: string): Promise<Progress> {
  if (await isRecordSyncInitialized())
    return { isRecordSyncOn: true, status: null, lastPass: getOnDemandSyncState(userId) }
  const [status, lastBackup] = await Promise.all([
    cloudBackupApi.status().catch(() => null),
    getCloudBackupClientState(userId),
  ])
  return {
    isRecordSyncOn: false,
    status: status?.data ?? null,
    lastPass: getOnDemandSyncState(userId) ?? lastBackup,
  }
}

const readSwitch = () => startup.getState().cloudBackupEnabled

/** The switch that keeps the record at the service too, and how that is going. */
export function useCloudBackup(
  user: User | null,
  /** Given while the service can't be reached. */
  remembered: LocalSession | null,
) {
  const [work, setWork] = useState<'switching' | 'checking' | null>(null)
  const [progress, setProgress] = useState<Progress | null>(null)
  // As this phone does it: another one may have chosen since the screen was opened.
  const cloudBackupEnabled = useSyncExternalStore(startup.subscribe, readSwitch)
  const account = user && { id: user.id, cloudBackupEnabled }
  const userId = account?.cloudBackupEnabled ? account.id : null

  useFocusEffect(
    useCallback(() => {
      if (!userId) return
      const load = () => {
        // What can't be read leaves on the screen what it showed before.
        readProgress(userId).then(setProgress, () => {})
      }
      load()
      return subscribeOnDemandSyncState((ofUser) => {
        if (ofUser === userId) load()
      })
    }, [userId]),
  )

  async function change(isOn: boolean) {
    const session = captureAccountSession()
    setWork('switching')
    try {
      const { data } = await authApi.setCloudBackup(isOn)
      if (captureAccountSession() !== session) return
      await startup.followAccount(data)
      if (data.cloudBackupEnabled) await checkFirstPass(data.id)
    } catch {
      if (captureAccountSession() !== session) return
      void alerts.show(t('me.settingFailed'), t('me.tryLater'))
    }
    setWork(null)
  }

  async function checkFirstPass(id: string) {
    setWork('checking')
    const pass = await reconcileOnDemandSync(id).catch(() => null)
    await readProgress(id).then(setProgress, () => {})
    // What hinders record sync stands under the switch.
    if (pass?.errorCode?.startsWith('SYNC_')) return
    if (!pass || pass.state === 'update_required' || pass.state === 'quota_exceeded')
      void alerts.show(t('cloudBackup.initialFailedTitle'), t('cloudBackup.initialFailedBody'))
  }

  const { isRecordSyncOn = false, status = null, lastPass = null } = progress ?? {}
  const isChecking = work === 'checking'
  const shown = getCloudBackupPresentation(account, status, isChecking, lastPass, isRecordSyncOn)
  // Until the service has told, "off" might be wrong.
  const untold = remembered?.cloudBackupEnabled
    ? t('cloudBackup.syncNetworkRetry')
    : t(remembered?.cloudBackupEnabled === false ? 'cloudBackup.disabled' : 'common.loading')
  return {
    enabled: user ? shown.enabled : remembered?.cloudBackupEnabled === true,
    subtitle: user ? shown.subtitle : untold,
    /** The subtitle promises more of it. */
    isPaused: shown.subtitle === t('cloudBackup.paused'),
    /** Record sync needs none: what it brought can't be undone by an older copy. */
    hasHistory: userId !== null && progress !== null && !isRecordSyncOn,
    change: work || !user ? undefined : change,
  }
}

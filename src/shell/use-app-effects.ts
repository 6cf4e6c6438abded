import { useRouter } from 'expo-router'
import { useEffect } from 'react'
import { setOnAppUpdateRequired, setOnUnauthorized } from '@/account/api-client'
import { appState } from '@/platform/app-state'
import { network } from '@/platform/network'
import { notifications } from '@/platform/notifications'
import type { NotificationData } from '@/platform/notifications.types'
import { startup } from '@/shell/app'
import type { RootState } from '@/shell/startup'
import { checkAndPresentAndroidUpdate } from '@/shell/update-check'

let isLaunchTapHandled = false

notifications.presentWhileOpen()

function pathOf(notification: NotificationData) {
  return notification.screen === 'visit-reminder' ? '/visit-reminder' : '/(tabs)/today'
}

/** What the app does beside its screens for as long as it runs. */
export function useAppEffects(root: RootState) {
  const router = useRouter()

  useEffect(() => {
    setOnUnauthorized(startup.signOut)
    setOnAppUpdateRequired(() => {
      void checkAndPresentAndroidUpdate({ manual: true, forceCritical: true })
    })
    const confirm = (isReachable: boolean) => {
      if (isReachable) void startup.confirmRemembered()
    }
    const subscriptions = [appState.subscribe(confirm), network.subscribe(confirm)]
    return () => {
      for (const unsubscribe of subscriptions) unsubscribe()
      setOnAppUpdateRequired(null)
    }
  }, [])

  useEffect(() => {
    if (root !== 'loading') void checkAndPresentAndroidUpdate()
  }, [root])

  useEffect(() => {
    if (root !== 'authenticated') return
    if (!isLaunchTapHandled) {
      isLaunchTapHandled = true
      const tapped = notifications.launchTap()
      if (tapped) router.navigate(pathOf(tapped))
    }
    return notifications.subscribeTaps((tapped) => router.navigate(pathOf(tapped)))
  }, [root, router])
}

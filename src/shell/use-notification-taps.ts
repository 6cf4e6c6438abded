import { useRouter } from 'expo-router'
import { useEffect } from 'react'
import { notifications } from '@/platform/notifications'
import type { NotificationData } from '@/platform/notifications.types'

let isLaunchTapHandled = false

function pathOf(notification: NotificationData) {
  return notification.screen === 'visit-reminder' ? '/visit-reminder' : '/(tabs)/today'
}

/** Opens what a tapped notification is about. Belongs beside the screens: before them, moves are lost. */
export function useNotificationTaps(isSignedIn: boolean) {
  const router = useRouter()

  useEffect(() => {
    if (!isSignedIn) return
    if (!isLaunchTapHandled) {
      isLaunchTapHandled = true
      const tapped = notifications.launchTap()
      if (tapped) router.navigate(pathOf(tapped))
    }
    return notifications.subscribeTaps((tapped) => router.navigate(pathOf(tapped)))
  }, [isSignedIn, router])
}

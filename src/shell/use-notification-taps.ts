import { useRouter } from 'expo-router'
import { useEffect } from 'react'
import { notifications } from '@/platform/notifications'
import type { NotificationData } from '@/platform/notifications.types'

let isLaunchTapHandled = false

export function navigateForNotificationResponse(
  { navigate }: Pick<ReturnType<typeof useRouter>, 'navigate'>,
  tapped: NotificationData | null,
) {
  if (!tapped) return
  navigate(tapped.screen === 'visit-reminder' ? '/visit-reminder' : '/(tabs)/today')
}

/** Opens what a tapped notification is about, once the app has opened its first screen. */
export function useNotificationTaps(hasOpened: boolean) {
  const router = useRouter()

  useEffect(() => {
    if (!hasOpened) return
    if (!isLaunchTapHandled) {
      isLaunchTapHandled = true
      navigateForNotificationResponse(router, notifications.launchTap())
    }
    return notifications.subscribeTaps((tapped) => navigateForNotificationResponse(router, tapped))
  }, [hasOpened, router])
}

import { useRouter } from 'expo-router'
import { useEffect } from 'react'
import { notifications } from '@/platform/notifications'
import type { NotificationData } from '@/platform/notifications.types'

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
    const open = () => navigateForNotificationResponse(router, notifications.takeTap())
    open()
    return notifications.subscribeTaps(open)
  }, [hasOpened, router])
}

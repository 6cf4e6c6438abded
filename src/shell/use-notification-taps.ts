import { useRouter } from 'expo-router'
import { useEffect } from 'react'
import { notifications } from '@/platform/notifications'
import type { NotificationData } from '@/platform/notifications.types'
import { mayCloseSheets } from '@/ui/unsaved-edits'

export async function navigateForNotificationResponse(
  router: Pick<ReturnType<typeof useRouter>, 'navigate' | 'dismissTo'>,
  tapped: NotificationData | null,
) {
  if (!tapped || !(await mayCloseSheets())) return
  if (tapped.screen === 'visit-reminder') router.navigate('/visit-reminder')
  // The tabs lie below: another set of them on top would bury the screens that are open, with what was typed there.
  else router.dismissTo('/(tabs)/today')
}

/** Opens what a tapped notification is about, once the app has opened its first screen. */
export function useNotificationTaps(hasOpened: boolean) {
  const router = useRouter()

  useEffect(() => {
    if (!hasOpened) return
    const open = () => void navigateForNotificationResponse(router, notifications.takeTap())
    open()
    return notifications.subscribeTaps(open)
  }, [hasOpened, router])
}

import {
  addNotificationResponseReceivedListener,
  cancelScheduledNotificationAsync,
  getAllScheduledNotificationsAsync,
  getLastNotificationResponse,
  setNotificationHandler,
  type NotificationResponse,
} from 'expo-notifications'
import type { Notifications } from '@/platform/notifications.types'

const dataOf = (response: NotificationResponse) => response.notification.request.content.data ?? {}

export const notifications: Notifications = {
  available: true,
  presentWhileOpen() {
    setNotificationHandler({
      handleNotification: async () => ({
        shouldShowBanner: true,
        shouldShowList: true,
        shouldPlaySound: true,
        shouldSetBadge: false,
      }),
    })
  },
  subscribeTaps(listener) {
    const pass = (response: NotificationResponse) => listener(dataOf(response))
    const subscription = addNotificationResponseReceivedListener(pass)
    return () => subscription.remove()
  },
  launchTap() {
    const response = getLastNotificationResponse()
    return response && dataOf(response)
  },
  async scheduled() {
    return (await getAllScheduledNotificationsAsync()).map(({ identifier }) => identifier)
  },
  cancel: cancelScheduledNotificationAsync,
}

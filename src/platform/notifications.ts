import {
  addNotificationResponseReceivedListener,
  cancelScheduledNotificationAsync,
  clearLastNotificationResponse,
  getAllScheduledNotificationsAsync,
  getLastNotificationResponse,
  setNotificationHandler,
} from 'expo-notifications'
import type { Notifications } from '@/platform/notifications.types'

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
    const subscription = addNotificationResponseReceivedListener(() => listener())
    return () => subscription.remove()
  },
  takeTap() {
    const response = getLastNotificationResponse()
    clearLastNotificationResponse()
    return response && (response.notification.request.content.data ?? {})
  },
  async scheduled() {
    return (await getAllScheduledNotificationsAsync()).map(({ identifier }) => identifier)
  },
  cancel: cancelScheduledNotificationAsync,
}

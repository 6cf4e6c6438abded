import type { NotificationData, Notifications } from '@/platform/notifications.types'

const listeners = new Set<(data: NotificationData) => void>()

export const notifications: Notifications = {
  available: true,
  presentWhileOpen() {},
  subscribeTaps(listener) {
    listeners.add(listener)
    return () => listeners.delete(listener)
  },
  launchTap: () => null,
  scheduled: async () => [],
  cancel: async () => {},
}

/** As when the person taps a notification while the app runs. */
export function tapNotification(data: NotificationData) {
  for (const listener of listeners) listener(data)
}

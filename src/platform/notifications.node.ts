import type { NotificationData, Notifications } from '@/platform/notifications.types'

const listeners = new Set<() => void>()
let tapped: NotificationData | null = null

export const notifications: Notifications = {
  available: true,
  presentWhileOpen() {},
  subscribeTaps(listener) {
    listeners.add(listener)
    return () => listeners.delete(listener)
  },
  takeTap() {
    const data = tapped
    tapped = null
    return data
  },
  scheduled: async () => [],
  cancel: async () => {},
}

/** As when the person taps a notification, whether the app runs or is started by it. */
export function tapNotification(data: NotificationData) {
  tapped = data
  for (const listener of listeners) listener()
}

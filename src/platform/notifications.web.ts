import type { Notifications } from '@/platform/notifications.types'

/** A closed page can't remind anyone, so the browser has no reminders at all. */
export const notifications: Notifications = {
  available: false,
  presentWhileOpen() {},
  subscribeTaps: () => () => {},
  takeTap: () => null,
  readPermission: async () => 'denied',
  askPermission: async () => 'denied',
  saveChannel: async () => {},
  isChannelOff: async () => false,
  schedule: async () => {},
  scheduled: async () => [],
  shown: async () => [],
  clearShown: async () => {},
  dismiss: async () => {},
  cancel: async () => {},
}

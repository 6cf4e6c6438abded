import type { Links } from '@/platform/links.types'

/** What has been opened, oldest first; the app's settings as "app-settings:". */
export const openedLinks: string[] = []

export const links: Links = {
  open: async (address) => void openedLinks.push(address),
  openAppSettings: async () => void openedLinks.push('app-settings:'),
}

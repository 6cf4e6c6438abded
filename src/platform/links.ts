import { Linking } from 'react-native'
import type { Links } from '@/platform/links.types'

export const links: Links = {
  open: async (address) => void (await Linking.openURL(address)),
  openAppSettings: () => Linking.openSettings(),
}

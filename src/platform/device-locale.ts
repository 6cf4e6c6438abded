import { getLocales } from 'expo-localization'
import type { DeviceLocales } from '@/platform/device-locale.types'

export const deviceLocales: DeviceLocales = {
  list: () => getLocales().map(({ languageCode, regionCode }) => ({ languageCode, regionCode })),
}

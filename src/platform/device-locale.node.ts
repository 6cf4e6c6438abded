import type { DeviceLocale, DeviceLocales } from '@/platform/device-locale.types'

let locales: DeviceLocale[] = [{ languageCode: 'zh', regionCode: 'CN' }]

export const deviceLocales: DeviceLocales = {
  list: () => locales,
}

export function setDeviceLocales(value: DeviceLocale[]) {
  locales = value
}

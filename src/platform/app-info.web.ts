import Constants from 'expo-constants'
import type { AppInfo } from '@/platform/app-info.types'

const config = Constants.expoConfig

export const appInfo: AppInfo = {
  versionName: config?.version ?? '',
  buildNumber: String(config?.extra?.buildNumber ?? ''),
  isPackage: false,
}

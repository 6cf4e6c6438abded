import Constants from 'expo-constants'
import type { AppInfo } from '@/platform/app-info.types'

// A page is built from the same settings as the phone's package, and carries them with it.
const config = Constants.expoConfig

export const appInfo: AppInfo = {
  versionName: config?.version ?? '',
  buildNumber: String(config?.android?.versionCode ?? ''),
}

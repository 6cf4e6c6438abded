import { nativeApplicationVersion, nativeBuildVersion } from 'expo-application'
import type { AppInfo } from '@/platform/app-info.types'

export const appInfo: AppInfo = {
  versionName: nativeApplicationVersion ?? '',
  buildNumber: nativeBuildVersion ?? '',
  isPackage: true,
}

import type { AppInfo } from '@/platform/app-info.types'

/** A test may write to it. */
export const appInfo: { -readonly [Key in keyof AppInfo]: AppInfo[Key] } = {
  versionName: '1.0.0',
  buildNumber: '1',
  isPackage: true,
}

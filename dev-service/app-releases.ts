import { Hono } from 'hono'
import type { ServiceEnv } from './endpoints.ts'

/** Offers nothing by itself: a test steers the answer that it needs. */
export function appReleaseEndpoints() {
  return new Hono<ServiceEnv>().get('/app-releases/android/current', (c) =>
    c.json({
      available: false,
      latestVersionCode: 1,
      latestVersionName: '1.0.0',
      minimumSupportedVersionCode: 1,
      releaseNotes: {},
      apkUrl: '',
    }),
  )
}

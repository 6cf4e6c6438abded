import { Hono } from 'hono'
import type { ServiceEnv } from './endpoints.ts'

/** By itself it offers the version that runs: a test steers any other answer. */
export function appReleaseEndpoints() {
  return new Hono<ServiceEnv>().get('/app-releases/android/current', (c) =>
    c.json({
      available: true,
      latestVersionCode: 1,
      latestVersionName: '1.0.0',
      minimumSupportedVersionCode: 1,
      releaseNotes: {},
      apkUrl: '',
    }),
  )
}

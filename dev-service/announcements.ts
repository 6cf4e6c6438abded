import { Hono } from 'hono'
import type { ServiceEnv } from './endpoints.ts'

/** Publishes nothing by itself: a test steers the answer that it needs. */
export function announcementEndpoints() {
  return new Hono<ServiceEnv>().get('/announcements/current', (c) =>
    c.json({ dialog: null, banner: null }),
  )
}

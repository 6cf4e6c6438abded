import { Hono } from 'hono'
import { INDICATOR_CATALOG } from '../src/indicators/indicator-catalog.ts'
import type { ServiceEnv, ServiceTools } from './endpoints.ts'

/** The app's own catalogue, under the ids by which a service knows its indicators. */
export const indicators = INDICATOR_CATALOG.map((entry) => ({
  id: `indicator-${entry.key}`,
  ...entry,
}))

export function indicatorEndpoints({ signedIn }: ServiceTools) {
  return new Hono<ServiceEnv>().get('/indicators', (c) => {
    signedIn(c)
    return c.json(indicators)
  })
}

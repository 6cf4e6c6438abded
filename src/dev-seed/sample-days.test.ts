import { afterEach, expect, test, vi } from 'vitest'
import { dateDaysAgo } from '@/dev-seed/sample-days'
import { runClock, stopClock } from '@/platform/clock.node'

afterEach(() => {
  runClock()
  vi.unstubAllEnvs()
})

test.each([
  ['Pacific/Kiritimati', '2026-03-10T11:00:00Z', 1, '2026-03-10'],
  ['America/New_York', '2026-03-09T04:30:00Z', 1, '2026-03-08'],
])('in %s a day is that of the wall calendar', (zone, now, daysAgo, date) => {
  vi.stubEnv('TZ', zone)
  stopClock(now)
  expect(dateDaysAgo(daysAgo)).toBe(date)
})

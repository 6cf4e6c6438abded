import { afterEach, expect, it, vi } from 'vitest'
import { filterByPeriod } from '@/results/periods'

afterEach(() => vi.unstubAllEnvs())

it('keeps what was observed since the same time of day, so many months before', () => {
  vi.stubEnv('TZ', 'UTC')
  const times = [
    'no time',
    '2023-03-03',
    '2023-03-03T09:59:00',
    '2023-03-03T10:00:00',
    '2023-03-04',
  ]
  const observations = times.map((observedAt) => ({ observedAt }))
  // February has no 31st day: the time goes on into March.
  const now = new Date('2023-08-31T10:00:00')
  expect(filterByPeriod(observations, 6, now)).toEqual(observations.slice(3))
  expect(filterByPeriod(observations, null, now)).toEqual(observations)
})

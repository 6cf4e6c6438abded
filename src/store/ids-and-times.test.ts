import { afterEach, expect, test, vi } from 'vitest'
import { passTime, runClock, stopClock } from '@/platform/clock.node'
import { random } from '@/platform/random'
import { newId, nowISO, todayISO } from '@/store/ids-and-times'

afterEach(() => {
  runClock()
  vi.unstubAllEnvs()
  vi.restoreAllMocks()
})

test('the day is the one on the device, the time is the same everywhere', () => {
  vi.stubEnv('TZ', 'Asia/Shanghai')
  stopClock('2026-03-05T00:30:00+08:00')
  expect(todayISO()).toBe('2026-03-05')
  expect(nowISO()).toBe('2026-03-04T16:30:00.000Z')
})

test('no id comes twice, not even from the same moment and the same chance', () => {
  stopClock('2026-03-05T08:00:00Z')
  const time = Date.parse('2026-03-05T08:00:00Z').toString(36)
  const form = new RegExp(`^${time}[0-9a-z]{0,5}$`)
  const ids = Array.from({ length: 5000 }, newId)
  expect(ids.filter((id) => !form.test(id))).toEqual([])

  for (const fraction of [0, 0.5, 1 - 2 ** -53]) {
    vi.spyOn(random, 'fraction').mockReturnValue(fraction)
    ids.push(newId(), newId(), newId())
  }
  // The person sets the clock back, and the same moment comes again.
  passTime(-1000)
  ids.push(newId())
  passTime(1000)
  ids.push(newId())
  expect(new Set(ids).size).toBe(ids.length)
})

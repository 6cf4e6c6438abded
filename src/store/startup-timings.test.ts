import { afterEach, expect, test } from 'vitest'
import { passTime, runClock, stopClock } from '@/platform/clock.node'
import {
  getLocalStartupTimings,
  measureLocalStartup,
  resetLocalStartupTimings,
} from '@/store/startup-timings'

afterEach(runClock)

test('steps are added up by name, failed ones too, and those from before a reset are left out', async () => {
  stopClock('2026-03-05')
  const step = (ms: number) => async () => passTime(ms)
  let finishOld = () => {}
  const old = measureLocalStartup(
    'images',
    () => new Promise<void>((resolve) => (finishOld = resolve)),
  )

  resetLocalStartupTimings()
  await measureLocalStartup('images', step(5))
  await measureLocalStartup('images', step(2))
  const failing = measureLocalStartup('records', async () => {
    passTime(3)
    throw new Error('unreadable')
  })
  await expect(failing).rejects.toThrow('unreadable')
  finishOld()
  await old

  expect(getLocalStartupTimings()).toEqual({
    images: { ms: 7, calls: 2 },
    records: { ms: 3, calls: 1 },
  })
})

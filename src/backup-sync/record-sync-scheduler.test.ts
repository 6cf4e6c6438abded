import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createRecordSyncScheduler } from '@/backup-sync/record-sync-scheduler'

const start = Date.UTC(2026, 2, 5)
const runs: number[] = []
const outcomes: { state: string; retryAfterMs?: number }[] = []
const onRetryExhausted = vi.fn()
let runMs = 0
let hasPending = true

function create() {
  return createRecordSyncScheduler({
    async run() {
      runs.push(Date.now() - start)
      if (runMs > 0) await new Promise((resolve) => setTimeout(resolve, runMs))
      return outcomes.shift() ?? { state: 'complete' }
    },
    hasPending: async () => hasPending,
    onRetryExhausted,
    now: Date.now,
    random: () => 0.5,
  })
}

beforeEach(() => {
  vi.useFakeTimers({ now: start })
  runs.length = 0
  outcomes.length = 0
  onRetryExhausted.mockClear()
  runMs = 0
  hasPending = true
})

afterEach(() => void vi.useRealTimers())

const failed = { state: 'retry_scheduled' }
const everyHalfSecond = Array.from({ length: 10 }, (_, index) => index * 500)

test.for<[name: string, requestsAt: number[], runsAt: number[]]>([
  ['a burst of changes', [0, 500, 900], [1900]],
  ['changes without an end', everyHalfSecond, [5000]],
])('runs once for %s', async ([, requestsAt, runsAt]) => {
  const scheduler = create()
  for (const at of requestsAt) setTimeout(() => void scheduler.request('mutation'), at)
  await vi.advanceTimersByTimeAsync(20_000)
  expect(runs).toEqual(runsAt)
})

test('retries later and later, gives up, and begins anew when asked', async () => {
  const scheduler = create()
  outcomes.push(failed, failed, failed, failed)
  void scheduler.request('open')
  await vi.advanceTimersByTimeAsync(600_000)
  expect(runs).toEqual([0, 10_500, 41_000, 161_500])
  expect(onRetryExhausted).toHaveBeenCalledOnce()
  void scheduler.request('foreground')
  await vi.advanceTimersByTimeAsync(0)
  expect(runs.at(-1)).toBe(600_000)
})

test('waits as long as the service asks, also when the network returns', async () => {
  const scheduler = create()
  outcomes.push({ state: 'retry_scheduled', retryAfterMs: 45_000 }, failed)
  void scheduler.request('open')
  await vi.advanceTimersByTimeAsync(1000)
  void scheduler.request('network')
  await vi.advanceTimersByTimeAsync(100_000)
  expect(runs).toEqual([0, 45_000, 55_500])
})

test('waits for no time that has moved away, as where a clock that was a day fast is set right', async () => {
  const scheduler = create()
  outcomes.push({ state: 'retry_scheduled', retryAfterMs: 45_000 })
  void scheduler.request('open')
  await vi.advanceTimersByTimeAsync(1000)
  vi.setSystemTime(start - 24 * 60 * 60 * 1000)
  void scheduler.request('foreground')
  await vi.advanceTimersByTimeAsync(0)
  expect(runs).toHaveLength(2)
})

test('runs at once when the network returns and something waits for it', async () => {
  const scheduler = create()
  outcomes.push(failed)
  void scheduler.request('open')
  await vi.advanceTimersByTimeAsync(1000)
  hasPending = false
  await scheduler.request('network')
  await vi.advanceTimersByTimeAsync(1000)
  expect(runs).toEqual([0])
  hasPending = true
  await scheduler.request('network')
  await vi.advanceTimersByTimeAsync(0)
  expect(runs).toEqual([0, 2000])
})

test.for<[outcome: string, runsAt: number[]]>([
  ['complete', [0, 301]],
  ['retry_scheduled', [0, 10_800]],
])('serves a request made during a run that ends as %s', async ([state, runsAt]) => {
  const scheduler = create()
  runMs = 300
  outcomes.push({ state })
  void scheduler.request('open')
  await vi.advanceTimersByTimeAsync(100)
  void scheduler.request('refresh')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(runs).toEqual(runsAt)
})

test('does nothing in the background or once it is disposed of', async () => {
  const scheduler = create()
  void scheduler.request('mutation')
  scheduler.setActive(false)
  void scheduler.request('refresh')
  await vi.advanceTimersByTimeAsync(10_000)
  scheduler.setActive(true)
  void scheduler.request('refresh')
  scheduler.dispose()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(runs).toEqual([])
})

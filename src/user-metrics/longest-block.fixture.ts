import { PerformanceObserver } from 'node:perf_hooks'
import { clock } from '@/platform/clock'

/**
 * The longest time for which the work kept everything else waiting. Where Node stopped to clear its memory is left
 * out: that falls into any step, and on a busy machine takes longer than all of them.
 */
export async function measureLongestBlockMs(work: Promise<unknown>) {
  const clearings = new PerformanceObserver(() => {})
  clearings.observe({ entryTypes: ['gc'] })
  let isDone = false
  void work.then(() => {
    isDone = true
  })
  let longestMs = 0
  while (!isDone) {
    const startedAt = clock.elapsedMs()
    await new Promise((resolve) => setImmediate(resolve))
    const blockMs = clock.elapsedMs() - startedAt
    const clearedMs = clearings.takeRecords().reduce((sum, { duration }) => sum + duration, 0)
    longestMs = Math.max(longestMs, blockMs - clearedMs)
  }
  clearings.disconnect()
  return longestMs
}

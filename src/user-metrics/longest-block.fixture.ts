import { clock } from '@/platform/clock'

/** The longest time for which the work kept everything else waiting. */
export async function measureLongestBlockMs(work: Promise<unknown>) {
  let isDone = false
  void work.then(() => {
    isDone = true
  })
  let longestMs = 0
  while (!isDone) {
    const startedAt = clock.elapsedMs()
    await new Promise((resolve) => setImmediate(resolve))
    longestMs = Math.max(longestMs, clock.elapsedMs() - startedAt)
  }
  return longestMs
}

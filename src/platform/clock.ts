import type { Clock } from '@/platform/clock.types'

export const clock: Clock = {
  now: () => Date.now(),
  elapsedMs: () => performance.now(),
}

import type { Clock } from '@/platform/clock.types'

let stopped: { now: number; elapsedMs: number } | null = null
let skippedMs = 0

export const clock: Clock = {
  now: () => stopped?.now ?? Date.now(),
  elapsedMs: () => stopped?.elapsedMs ?? performance.now() + skippedMs,
}

/** Stops the clock at a moment, given in milliseconds or as an ISO text. */
export function stopClock(at: number | string) {
  // Whole, so that times which pass add up exactly.
  stopped = { now: new Date(at).getTime(), elapsedMs: Math.ceil(clock.elapsedMs()) }
}

/** Lets time pass on the stopped clock. */
export function passTime(ms: number) {
  if (!stopped) throw new Error('Stop the clock first')
  stopped.now += ms
  stopped.elapsedMs += ms
}

/** Back to the time of the machine. */
export function runClock() {
  if (stopped) skippedMs = Math.max(skippedMs, stopped.elapsedMs - performance.now())
  stopped = null
}

import { clock } from '@/platform/clock'

// On the phone each pause lasts until the next frame is drawn.
const SLICE_MS = 8

/** Takes the steps one after the other, with pauses in which the screen can answer. */
export async function workInSlices<Step>(steps: Iterable<Step>, take: (step: Step) => void) {
  let sliceEndMs = -Infinity
  for (const step of steps) {
    if (clock.elapsedMs() >= sliceEndMs) {
      await new Promise((resolve) => setTimeout(resolve))
      sliceEndMs = clock.elapsedMs() + SLICE_MS
    }
    take(step)
  }
}

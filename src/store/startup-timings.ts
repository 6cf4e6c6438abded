import { clock } from '@/platform/clock'

export interface StartupTiming {
  ms: number
  calls: number
}

let timings = new Map<string, StartupTiming>()

/** Begins a new measurement; steps that are still running no longer count. */
export function resetLocalStartupTimings() {
  timings = new Map()
}

export async function measureLocalStartup<Result>(name: string, step: () => Promise<Result>) {
  const measurement = timings
  const startedAt = clock.elapsedMs()
  try {
    return await step()
  } finally {
    const { ms, calls } = measurement.get(name) ?? { ms: 0, calls: 0 }
    measurement.set(name, { ms: ms + clock.elapsedMs() - startedAt, calls: calls + 1 })
  }
}

export function getLocalStartupTimings(): Record<string, StartupTiming> {
  return Object.fromEntries([...timings].map(([name, timing]) => [name, { ...timing }]))
}

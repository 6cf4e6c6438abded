import { leftOf, type Wait } from '@/backup-sync/waits'
import { clock } from '@/platform/clock'

export type SyncRequestReason = 'open' | 'foreground' | 'network' | 'mutation' | 'refresh'

interface SchedulerOptions {
  run(): Promise<{ state: string; retryAfterMs?: number }>
  hasPending(): Promise<boolean>
  /** The last retry has failed too: from here on only a new request starts a run. */
  onRetryExhausted?(): void
  now?: () => number
  random?: () => number
}

const COLLECT_MS = 1000
const LONGEST_COLLECT_MS = 5000
const RETRY_DELAYS_MS = [10_000, 30_000, 120_000]
const JITTER_MS = 1000
const NO_WAIT: Wait = { since: 0, forMs: 0 }

/**
 * Decides when something that talks to the service runs: once for a burst of changes, never twice at a
 * time, and after a failure later and later.
 */
export function createRecordSyncScheduler(options: SchedulerOptions) {
  const { run, hasPending, onRetryExhausted, now = clock.now, random = Math.random } = options
  let isDisposed = false
  let isActive = true
  let isRunning = false
  let shouldRunAgain = false
  let retries = 0
  let collectingSince: number | null = null
  /** No run before these are over: the one that the service has asked for, and that of the next retry. */
  let waits = { service: NO_WAIT, retry: NO_WAIT }
  let timer: ReturnType<typeof setTimeout> | undefined

  const canRun = () => isActive && !isDisposed

  function schedule(delayMs: number) {
    clearTimeout(timer)
    const leftMs = [waits.service, waits.retry].map((wait) => leftOf(wait, now()))
    if (canRun()) timer = setTimeout(runOnce, Math.max(delayMs, ...leftMs))
  }

  async function runOnce() {
    if (!canRun()) return
    if (isRunning) {
      shouldRunAgain = true
      return
    }
    isRunning = true
    collectingSince = null
    const { state, retryAfterMs = 0 } = await run().catch(() => ({
      state: 'retry_scheduled',
      retryAfterMs: 0,
    }))
    isRunning = false
    if (!canRun()) return
    if (state === 'retry_scheduled') return retryLater(retryAfterMs)
    retries = 0
    waits = { service: NO_WAIT, retry: NO_WAIT }
    if (!shouldRunAgain) return
    shouldRunAgain = false
    schedule(0)
  }

  function retryLater(retryAfterMs: number) {
    // A request made meanwhile has started the retries anew, and the next one serves it.
    shouldRunAgain = false
    if (retryAfterMs > leftOf(waits.service, now()))
      waits.service = { since: now(), forMs: retryAfterMs }
    const delayMs = RETRY_DELAYS_MS[retries]
    if (delayMs === undefined) return onRetryExhausted?.()
    retries += 1
    const waitMs = Math.max(delayMs, retryAfterMs) + Math.floor(random() * JITTER_MS)
    waits.retry = { since: now(), forMs: waitMs }
    schedule(waitMs)
  }

  return {
    async request(reason: SyncRequestReason) {
      if (!canRun()) return
      if (reason === 'network') {
        if (!(await hasPending().catch(() => false))) return
        // What the retries waited for is there.
        waits.retry = NO_WAIT
      }
      retries = 0
      if (isRunning) {
        shouldRunAgain = true
      } else if (reason === 'mutation') {
        collectingSince ??= now()
        schedule(Math.min(COLLECT_MS, Math.max(0, collectingSince + LONGEST_COLLECT_MS - now())))
      } else {
        schedule(0)
      }
    },
    setActive(active: boolean) {
      isActive = active
      if (!active) clearTimeout(timer)
    },
    dispose() {
      isDisposed = true
      clearTimeout(timer)
    },
  }
}

export type RecordSyncScheduler = ReturnType<typeof createRecordSyncScheduler>

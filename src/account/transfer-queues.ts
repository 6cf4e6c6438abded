import { files } from '@/platform/files'
import type { Files } from '@/platform/files.types'
import { assertAccountSession, captureAccountSession } from '@/store/account-session'

type DownloadOptions = Parameters<Files['download']>[2]

/** Of the transfers that wait, those of priority 0 go first; the person is looking at their report. */
type Priority = 0 | 1

/** Transfers share the phone's link to the network, so of one queue only one runs at a time. */
function createTransferQueue() {
  const waiting: Record<Priority, (() => Promise<void>)[]> = { 0: [], 1: [] }
  let isRunning = false

  async function runAll() {
    // All that is asked for in one stretch is here before the first is picked.
    await Promise.resolve()
    for (;;) {
      const run = waiting[0].shift() ?? waiting[1].shift()
      if (!run) break
      await run()
    }
    isRunning = false
  }

  return {
    /** Fails with "LOCAL_DB_ACCOUNT_CHANGED" when the account has changed before the transfer or by its end. */
    add<Result>(
      priority: Priority,
      transfer: () => Promise<Result>,
      ...account: [userId?: string]
    ) {
      const session = captureAccountSession()
      async function runForAccount() {
        assertAccountSession(session, ...account)
        const result = await transfer()
        assertAccountSession(session, ...account)
        return result
      }
      return new Promise<Result>((resolve, reject) => {
        waiting[priority].push(() => runForAccount().then(resolve, reject))
        if (isRunning) return
        isRunning = true
        void runAll()
      })
    },
    async runUrgent() {
      for (let run = waiting[0].shift(); run; run = waiting[0].shift()) await run()
    },
  }
}

const images = createTransferQueue()

/** One queue of the whole app for images that are sent or fetched. */
export function runImageTransfer<Result>(
  transfer: () => Promise<Result>,
  priority: Priority = 1,
): Promise<Result> {
  return images.add(priority, transfer)
}

/** `files.download` in its turn. */
export function downloadImageFile(
  address: string,
  to: string,
  options: DownloadOptions,
  priority?: Priority,
) {
  return runImageTransfer(() => files.download(address, to, options), priority)
}

const passes = new Map<string, ReturnType<typeof createTransferQueue>>()

/**
 * One queue of each account for long passes over its record, such as a backup. Their images wait in the
 * other queue all the same.
 */
export function runAccountBackgroundTransfer<Result>(
  userId: string,
  pass: () => Promise<Result>,
  priority: Priority = 1,
): Promise<Result> {
  const queue = passes.get(userId) ?? createTransferQueue()
  passes.set(userId, queue)
  return queue.add(priority, pass, userId)
}

/** Called by a long pass wherever it can pause: what a report waits for runs inside it, then it goes on. */
export async function yieldToReportTransfers(userId: string) {
  await passes.get(userId)?.runUrgent()
}

/** Makes a queue that runs one piece of work at a time, in the order in which they came. */
export function createQueue() {
  let last: Promise<unknown> = Promise.resolve()

  return function runInTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    const outcome = last.then(work)
    last = outcome.catch(() => {
      // The failure belongs to the one who handed the work in; the next runs all the same.
    })
    return outcome
  }
}

/**
 * Runs local writes that must not interleave, of all accounts together. A write that hands in another
 * and waits for it would wait for itself.
 */
export const runSerializedLocalWrite = createQueue()

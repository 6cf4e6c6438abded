import { useEffect, useState } from 'react'

const retryDelaysMs = [2_000, 10_000]

export type LocalReadRetry = ReturnType<typeof createLocalReadRetry>

/** Reads again after a failed read: once after two seconds and once after ten, never more. */
export function createLocalReadRetry(firstReload: () => unknown) {
  let reload = firstReload
  let attempts = 0
  let disposed = false
  let timer: ReturnType<typeof setTimeout> | undefined

  function cancel() {
    clearTimeout(timer)
    timer = undefined
  }

  return {
    /** What to read with from now on: a screen makes a new function each time it is drawn. */
    readWith(next: () => unknown) {
      reload = next
    },
    activate() {
      disposed = false
    },
    failed() {
      const delayMs = retryDelaysMs[attempts]
      if (disposed || timer !== undefined || delayMs === undefined) return
      attempts += 1
      timer = setTimeout(() => {
        timer = undefined
        // A read that fails again says so itself, by calling failed().
        new Promise((read) => read(reload())).catch(() => {})
      }, delayMs)
    },
    /** Gives no attempts back, or a database that fails every other time would be read for ever. */
    succeeded: cancel,
    dispose() {
      disposed = true
      cancel()
    },
  }
}

/**
 * The retries of a screen's read. `key` names whose data is read, such as the account's session:
 * a new one begins with fresh attempts, and what was waiting for the old one never runs.
 *
 * The read needs the retries and they need the read: let `reload` raise a counter that the effect
 * which reads depends on.
 */
export function useLocalReadRetry(reload: () => unknown, key: string): LocalReadRetry {
  const [held, setHeld] = useState(() => ({ key, retry: createLocalReadRetry(reload) }))
  let { retry } = held
  if (held.key !== key) {
    retry = createLocalReadRetry(reload)
    setHeld({ key, retry })
  }

  useEffect(() => retry.readWith(reload), [retry, reload])
  useEffect(() => {
    retry.activate()
    return () => retry.dispose()
  }, [retry])
  return retry
}

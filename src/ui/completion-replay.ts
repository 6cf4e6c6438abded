import { useEffect, useRef, useState } from 'react'

/** Only what was seen undone before can be celebrated when it is done. */
export const shouldReplayCompletion = (
  previous: boolean | null | undefined,
  next: boolean | null | undefined,
) => previous === false && !!next

/**
 * Counts how often `done` has turned true while someone looked: the `play` of a `PillCelebration`.
 * What is done already when the screen opens, or when `enabled` turns on, does not count.
 */
export function useCompletionReplay(done: boolean, enabled = true) {
  const [replays, setReplays] = useState(0)
  const previous = useRef<boolean | null>(null)
  useEffect(() => {
    if (enabled && shouldReplayCompletion(previous.current, done)) setReplays((count) => count + 1)
    previous.current = enabled ? done : null
  }, [done, enabled])
  return replays
}

// @vitest-environment jsdom
import { renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useCompletionReplay } from '@/ui/completion-replay'

test('celebrates only what turns done while someone looks', () => {
  const { result, rerender } = renderHook(
    ({ done, enabled }) => useCompletionReplay(done, enabled),
    { initialProps: { done: true, enabled: true } },
  )
  const steps: [done: boolean, enabled: boolean, replays: number][] = [
    [true, true, 0],
    [false, true, 0],
    [true, true, 1],
    [true, true, 1],
    [false, true, 1],
    // While the screen loads, the day's doses may come and go.
    [false, false, 1],
    [true, false, 1],
    [true, true, 1],
    [false, true, 1],
    [true, true, 2],
  ]
  for (const [done, enabled, replays] of steps) {
    rerender({ done, enabled })
    expect(result.current, `${done}, ${enabled}`).toBe(replays)
  }
})

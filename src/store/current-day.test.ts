// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setInForeground } from '@/platform/app-state.node'
import { runClock, stopClock } from '@/platform/clock.node'
import { useCurrentDay } from '@/store/current-day'

const setTime = (time: string) => stopClock(new Date(time).getTime())

beforeEach(() => {
  vi.useFakeTimers()
  setTime('2026-03-09T23:00')
})
afterEach(() => {
  cleanup()
  vi.useRealTimers()
  runClock()
})

test('a screen that stays open tells the new day at midnight, and after a night asleep', () => {
  const { result } = renderHook(useCurrentDay)
  expect(result.current).toBe('2026-03-09')
  // A timer that comes a little early.
  setTime('2026-03-09T23:59:59.900')
  act(() => void vi.advanceTimersByTime(60 * 60 * 1000))
  expect(result.current).toBe('2026-03-09')
  setTime('2026-03-10T00:00')
  act(() => void vi.advanceTimersByTime(100))
  expect(result.current).toBe('2026-03-10')

  setTime('2026-03-12T07:00')
  act(() => setInForeground(true))
  expect(result.current).toBe('2026-03-12')
})

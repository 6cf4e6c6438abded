// @vitest-environment jsdom
import { renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { createLocalReadRetry, useLocalReadRetry } from '@/ui/local-read-retry'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('reads again after 2 s and after 10 s, then never, whatever succeeds in between', () => {
  const reload = vi.fn<() => Promise<void>>(() => Promise.reject(new Error('still broken')))
  const retry = createLocalReadRetry(reload)

  retry.failed()
  retry.failed() // A failure while a read is waiting uses up nothing.
  vi.advanceTimersByTime(1_999)
  expect(reload).toHaveBeenCalledTimes(0)
  vi.advanceTimersByTime(1)
  expect(reload).toHaveBeenCalledTimes(1)

  retry.succeeded()
  retry.failed()
  vi.advanceTimersByTime(9_999)
  expect(reload).toHaveBeenCalledTimes(1)
  vi.advanceTimersByTime(1)
  expect(reload).toHaveBeenCalledTimes(2)

  retry.succeeded()
  retry.failed()
  vi.advanceTimersByTime(60_000)
  expect(reload).toHaveBeenCalledTimes(2)
})

test('a success calls off the read that was waiting', () => {
  const reload = vi.fn<() => void>()
  const retry = createLocalReadRetry(reload)
  retry.failed()
  retry.succeeded()
  vi.advanceTimersByTime(60_000)
  expect(reload).not.toHaveBeenCalled()
})

test('another account starts afresh, and nothing is read for the one before', () => {
  const first = vi.fn<() => void>()
  const second = vi.fn<() => void>()
  const { result, rerender, unmount } = renderHook(
    ({ reload, key }) => useLocalReadRetry(reload, key),
    { initialProps: { reload: first, key: 'anna:1' } },
  )
  const old = result.current
  old.failed()
  rerender({ reload: second, key: 'anna:1' })
  vi.advanceTimersByTime(2_000)
  expect([first, second].map((reload) => reload.mock.calls.length)).toEqual([0, 1])

  old.failed()
  rerender({ reload: second, key: 'ben:2' })
  old.failed()
  vi.advanceTimersByTime(60_000)
  expect(second).toHaveBeenCalledTimes(1)

  result.current.failed()
  vi.advanceTimersByTime(2_000)
  expect(second).toHaveBeenCalledTimes(2)

  result.current.failed()
  unmount()
  vi.advanceTimersByTime(60_000)
  expect(second).toHaveBeenCalledTimes(2)
})

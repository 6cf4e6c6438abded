// @vitest-environment jsdom
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { StatusPill } from '@/capture/upload-tab/status-pill'
import { passTime, stopClock } from '@/platform/clock.node'

afterEach(cleanup)

test('a report is first said to be saved, and two seconds later to be sorted in', async () => {
  vi.useFakeTimers()
  stopClock('2026-03-01T08:00:00.500Z')
  render(<StatusPill status="pending_sync" createdAt="2026-03-01T08:00:00Z" />)
  expect(screen.getByText('已保存到本机')).toBeTruthy()
  passTime(1500)
  await act(() => vi.advanceTimersByTimeAsync(1499))
  expect(screen.getByText('已保存到本机')).toBeTruthy()
  await act(() => vi.advanceTimersByTimeAsync(1))
  expect(screen.getByText('已保存到本机 · 正在整理')).toBeTruthy()
  vi.useRealTimers()
})

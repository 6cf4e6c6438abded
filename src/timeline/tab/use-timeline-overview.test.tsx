// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { publishRecordSyncChanges } from '@/store/backup-signals'
import { publishLegacyRecovery } from '@/store/legacy-recovery-status'
import { clearCurrentUser, setCurrentUser } from '@/store/local-db'
import { markDirty } from '@/store/view-dirty-flags'
import type { TimelineTabOverview } from '@/timeline/tab/timeline-overview'
import { useTimelineOverview } from '@/timeline/tab/use-timeline-overview'

interface Read {
  resolve: (overview: TimelineTabOverview) => void
  reject: (error: Error) => void
}
const reads = vi.hoisted<Read[]>(() => [])

vi.mock('expo-router', async () => {
  const { useEffect } = await import('react')
  return { useFocusEffect: (effect: () => void) => useEffect(effect, [effect]) }
})
vi.mock('@/timeline/tab/timeline-overview', () => ({
  peekTimelineTabOverview: () => null,
  getTimelineTabOverview: () => new Promise((resolve, reject) => reads.push({ resolve, reject })),
}))

const withDays = (...dates: string[]) =>
  ({ entries: dates.map((date) => ({ date })) }) as unknown as TimelineTabOverview

beforeEach(() => {
  vi.useFakeTimers()
  reads.length = 0
  setCurrentUser('ana')
})
afterEach(() => {
  cleanup()
  clearCurrentUser()
  vi.useRealTimers()
})

const open = () => renderHook(() => useTimelineOverview()).result

test('while sync brings one picture after the other, each finished read is shown and one waits', async () => {
  const tab = open()
  for (let picture = 0; picture < 3; picture += 1) {
    publishRecordSyncChanges('ana')
    await act(() => vi.advanceTimersByTimeAsync(1000))
  }
  expect(reads).toHaveLength(1)
  await act(async () => reads[0]!.resolve(withDays('2024-03-01')))
  expect(tab.current.overview?.entries).toHaveLength(1)
  expect(reads).toHaveLength(2)
  await act(async () => reads[1]!.resolve(withDays('2024-03-02', '2024-03-01')))
  expect(tab.current.overview?.entries).toHaveLength(2)
  expect(reads).toHaveLength(2)
})

test('a save that ends after its screen was left is shown at once', async () => {
  const tab = open()
  await act(async () => reads[0]!.resolve(withDays('2024-03-01')))
  markDirty('timeline')
  await act(async () => reads[1]!.resolve(withDays('2024-03-02', '2024-03-01')))
  expect(tab.current.overview?.entries).toHaveLength(2)
})

test('a failed read is told and tried again; what was read for another account is dropped', async () => {
  const tab = open()
  await act(async () => reads[0]!.reject(new Error('DATABASE_BUSY')))
  expect(tab.current).toMatchObject({ overview: null, hasFailed: true })
  await act(() => vi.advanceTimersByTimeAsync(2000))
  expect(reads).toHaveLength(2)

  publishLegacyRecovery('somebody else')
  setCurrentUser('ben')
  await act(async () => reads[1]!.resolve(withDays('2024-03-01')))
  expect(tab.current.overview).toBeNull()
  expect(reads).toHaveLength(2)
})

// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clearAllTrendsOverview, clearMetricsHomeOverview } from '@/metrics/metrics-overviews'
import { metricsApi } from '@/metrics/metrics-store'
import { useMetricsOverviews } from '@/metrics/tab/use-metrics-overviews'
import { trendsApi, type UniversalTrendSummary } from '@/trends/trends-api'

vi.mock('expo-router', async () => {
  const { useEffect } = await import('react')
  return { useFocusEffect: useEffect }
})

type Answer = Awaited<ReturnType<typeof trendsApi.listUniversal>>
let loads: { resolve: (answer: Answer) => void; reject: (error: Error) => void }[]

beforeEach(() => {
  loads = []
  clearAllTrendsOverview()
  clearMetricsHomeOverview()
  vi.spyOn(metricsApi, 'getCategories').mockResolvedValue({ data: [] })
  vi.spyOn(metricsApi, 'getLabOverview').mockResolvedValue({ data: [] })
  vi.spyOn(trendsApi, 'listUniversal').mockImplementation(
    () => new Promise((resolve, reject) => loads.push({ resolve, reject })),
  )
})
afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
})

const list = (...values: number[]) => ({
  data: values.map(
    (latestValue, index) => ({ canonicalName: `${index}`, latestValue }) as UniversalTrendSummary,
  ),
})
const onChanged = vi.fn<() => void>()
const open = () => renderHook(() => useMetricsOverviews(onChanged)).result

test('a corrected value is shown, and what stayed the same is not drawn anew', async () => {
  const tab = open()
  await act(async () => loads[0]!.resolve(list(1, 2)))
  const before = tab.current.trends!

  void tab.current.reloadTrends()
  await act(async () => loads[1]!.resolve(list(1, 2)))
  expect(tab.current.trends).toBe(before)

  void tab.current.reloadTrends()
  await act(async () => loads[2]!.resolve(list(1, 3)))
  expect(tab.current.trends).toEqual(list(1, 3).data)
  expect(tab.current.trends![0]).toBe(before[0])
})

test('of loads that overlap the one begun last counts', async () => {
  const tab = open()
  void tab.current.reloadTrends()
  await act(async () => loads[1]!.resolve(list(2)))
  await act(async () => loads[0]!.resolve(list(1)))
  expect(tab.current.trends).toEqual(list(2).data)
})

test('a failed reload leaves what is shown, and the next look at the tab reads again', async () => {
  const first = open()
  await act(async () => loads[0]!.resolve(list(1)))
  const reload = first.current.reloadTrends()
  loads[1]!.reject(new Error('unreadable'))
  await expect(reload).rejects.toThrow('unreadable')
  expect(first.current.trends).toEqual(list(1).data)

  const next = open()
  expect(onChanged).toHaveBeenCalledOnce()
  await act(async () => loads[2]!.resolve(list(2)))
  expect(next.current.trends).toEqual(list(2).data)
})

// @vitest-environment jsdom
import { act, cleanup, renderHook } from '@testing-library/react'
import { type EffectCallback, useEffect } from 'react'
import { afterEach, expect, test, vi } from 'vitest'
import { reloadOpenScreens } from '@/ui/open-screens'
import { useLoadOnFocus } from '@/ui/use-load-on-focus'

vi.mock('expo-router', () => ({
  useFocusEffect: (effect: EffectCallback) => useEffect(effect, [effect]),
}))

afterEach(cleanup)

/** Loads that end when they are told to. */
function slowLoad() {
  const ends: { resolve: (data: string) => void; reject: () => void }[] = []
  const load = () => new Promise<string>((resolve, reject) => ends.push({ resolve, reject }))
  return { load, ends }
}

test('of loads that overlap only the one begun last counts', async () => {
  const { load, ends } = slowLoad()
  const { result } = renderHook(() => useLoadOnFocus(load))
  act(() => void result.current.reload())
  await act(async () => ends[1]!.resolve('new'))
  await act(async () => ends[0]!.resolve('old'))
  expect(result.current).toMatchObject({ data: 'new', isLoading: false })

  act(() => void result.current.reload())
  await act(async () => ends[2]!.reject())
  expect(result.current).toMatchObject({ data: 'new', isLoading: false, hasFailed: true })
})

test('another thing to load clears the old one at once', async () => {
  const [first, second] = [slowLoad(), slowLoad()]
  const { result, rerender } = renderHook(({ load }) => useLoadOnFocus(load), {
    initialProps: first,
  })
  await act(async () => first.ends[0]!.resolve('first'))
  rerender(second)
  expect(result.current).toMatchObject({ data: null, isLoading: true })
  await act(async () => second.ends[0]!.resolve('second'))
  expect(result.current.data).toBe('second')
})

test('an open screen follows what changes without the person', async () => {
  const { load, ends } = slowLoad()
  const { result, unmount } = renderHook(() => useLoadOnFocus(load))
  await act(async () => ends[0]!.resolve('before'))
  act(reloadOpenScreens)
  expect(result.current.data).toBe('before')
  await act(async () => ends[1]!.resolve('after'))
  expect(result.current.data).toBe('after')
  unmount()
  reloadOpenScreens()
  expect(ends).toHaveLength(2)
})

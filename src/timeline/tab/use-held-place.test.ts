// @vitest-environment jsdom
import type { FlashListRef } from '@shopify/flash-list'
import { renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { useReturnToRow } from '@/timeline/tab/use-held-place'

const screen = vi.hoisted(() => ({ enter: (): (() => void) => () => {} }))
vi.mock('expo-router', () => ({
  useFocusEffect: (effect: () => () => void) => {
    screen.enter = effect
  },
}))

test('a return leads to the row that was left, though the rows above have another height by then', () => {
  const rows = Array.from({ length: 2000 }, (_, index) => ({ key: `day ${index}` }))
  const place = { offset: 84_010 }
  let rowHeight = 84
  const list = {
    props: { data: rows },
    getFirstVisibleIndex: () => Math.floor(place.offset / rowHeight),
    getLayout: (index: number) => (index < 0 ? undefined : { y: index * rowHeight }),
    scrollToOffset: ({ offset }: { offset: number }) => (place.offset = offset),
  }
  const listRef = { current: list as unknown as FlashListRef<{ key: string }> }
  const { result } = renderHook(() => useReturnToRow(listRef, place))

  const leave = screen.enter()
  leave()
  rowHeight = 80
  screen.enter()
  expect(place.offset).toBe(80_010)
  // What it learns while it is laid out again.
  rowHeight = 79
  result.current.returnToRow()
  expect(place.offset).toBe(79_010)

  place.offset = 100
  result.current.letGo()
  result.current.returnToRow()
  expect(place.offset).toBe(100)
})

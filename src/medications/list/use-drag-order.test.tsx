// @vitest-environment jsdom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { useDragOrder } from '@/medications/list/use-drag-order'

const threePlans = [{ id: 'a' }, { id: 'b' }, { id: 'c' }]

/** Cards of 80 that lie 10 apart. */
function list(plans = threePlans, measured = plans) {
  const onReorder = vi.fn<(plans: { id: string }[]) => void>()
  const { result } = renderHook(() => useDragOrder(plans, 10, onReorder))
  for (const { id } of measured) result.current.measure(id, 80)
  return {
    onReorder,
    dragged: () => result.current.drag,
    /** Drags a card by its handle, from a touch at 300 on. */
    drag(id: string, ...distances: number[]) {
      act(() => result.current.start(id, 300))
      for (const distance of distances) act(() => result.current.move(300 + distance))
    },
    drop: () => act(() => result.current.drop()),
  }
}

test('the others make room for the dragged card, and the list changes with the drop', () => {
  const { drag, drop, dragged, onReorder } = list()
  drag('a', 50, 100)
  expect(dragged()).toEqual({ id: 'a', shifts: [90, -90, 0] })
  expect(onReorder).not.toHaveBeenCalled()
  drop()
  drop()
  expect(dragged()).toBeNull()
  expect(onReorder.mock.calls).toEqual([[[{ id: 'b' }, { id: 'a' }, { id: 'c' }]]])
})

test('a card that comes back to its place changes nothing', () => {
  const { drag, drop, onReorder } = list()
  drag('a', 200, 5)
  drop()
  expect(onReorder).not.toHaveBeenCalled()
})

test.each([
  ['a single card', [{ id: 'a' }], 1],
  ['a card among others that are not measured yet', threePlans, 1],
])('%s stays where it is', (_, plans, measured) => {
  const { drag, dragged } = list(plans, plans.slice(0, measured))
  drag('a', 100)
  expect(dragged()).toBeNull()
})

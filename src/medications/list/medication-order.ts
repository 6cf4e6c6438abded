/** The middles of cards that lie below each other. */
export function findCentres(heights: readonly number[], gap: number): number[] {
  return stack(heights, gap).map((top, index) => top + heights[index]! / 2)
}

function stack(heights: readonly number[], gap: number): number[] {
  let next = 0
  return heights.map((height) => {
    const top = next
    next += height + gap
    return top
  })
}

/** The place that a dragged card takes when its centre is at this height. */
export function medicationDragTargetIndex(slotCentres: readonly number[], y: number): number {
  const index = slotCentres.findIndex(
    (centre, slot) => y < (centre + (slotCentres[slot + 1] ?? Infinity)) / 2,
  )
  return Math.max(0, index)
}

/** How far each card is from its place in the list while one of them is on its way to another. */
export function shiftCards(
  heights: readonly number[],
  gap: number,
  from: number,
  to: number,
): number[] {
  const before = stack(heights, gap)
  const order = moveItem([...heights.keys()], from, to)
  const after = stack(
    order.map((index) => heights[index]!),
    gap,
  )
  return before.map((top, index) => after[order.indexOf(index)]! - top)
}

export function reorderMedicationSnapshot<Plan extends { id: string }>(
  plans: readonly Plan[],
  id: string,
  target: number,
): Plan[] {
  const from = plans.findIndex((plan) => plan.id === id)
  return from < 0 ? [...plans] : moveItem(plans, from, target)
}

function moveItem<Item>(list: readonly Item[], from: number, to: number): Item[] {
  const moved = [...list]
  moved.splice(Math.max(0, to), 0, ...moved.splice(from, 1))
  return moved
}

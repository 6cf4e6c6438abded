import { expect, test } from 'vitest'
import {
  findCentres,
  medicationDragTargetIndex,
  reorderMedicationSnapshot,
  shiftCards,
} from '@/medications/list/medication-order'

test.each([
  [-50, 0],
  [149, 0],
  [150, 1],
  [249, 1],
  [250, 2],
  [1000, 2],
])('a card whose centre is at %i goes to place %i', (y, place) => {
  expect(medicationDragTargetIndex([100, 200, 300], y)).toBe(place)
  expect(medicationDragTargetIndex([100], y)).toBe(0)
})

test.each([
  ['a', 2, 'bcad'],
  ['a', 99, 'bcda'],
  ['d', -3, 'dabc'],
  ['c', 2, 'abcd'],
  ['x', 0, 'abcd'],
])('%s moved to %i gives %s', (id, target, order) => {
  const plans = [...'abcd'].map((letter) => ({ id: letter }))
  const reordered = reorderMedicationSnapshot(plans, id, target)
  expect(reordered.map((plan) => plan.id).join('')).toBe(order)
})

test('the others make room for a card that is dragged past them', () => {
  const heights = [80, 100, 60]
  expect(findCentres(heights, 10)).toEqual([40, 140, 230])
  expect(shiftCards(heights, 10, 0, 0)).toEqual([0, 0, 0])
  expect(shiftCards(heights, 10, 0, 2)).toEqual([180, -90, -90])
  expect(shiftCards(heights, 10, 2, 1)).toEqual([0, 70, -110])
})

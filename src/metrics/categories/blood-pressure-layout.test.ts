import { expect, it } from 'vitest'
import { layOutBloodPressure } from '@/metrics/categories/blood-pressure-layout'

function measured(observedAt: string, normalizedValue: number | null) {
  return { id: observedAt, observedAt, normalizedValue, verificationStatus: 'verified' }
}

it('keeps both targets in sight, whatever was measured', () => {
  const layout = layOutBloodPressure(
    [measured('2024-03-05', 120)],
    [measured('2024-03-05', 75)],
    320,
    150,
  )!
  expect(layout.levels.map(Math.round)).toEqual([69, 105, 140])
  expect(layout.yOf(130)).toBeGreaterThan(16)
  expect(layout.yOf(80)).toBeLessThan(150 - 56)
  // Of one moment, both stand in the middle, with one date between them.
  expect([...layout.systolic, ...layout.diastolic].map(({ x }) => x)).toEqual([174, 174])
  expect(layout.dates).toEqual([{ x: 174, text: '24/03' }])
})

it('writes no date over another, and leaves out what has no value', () => {
  const days = Array.from({ length: 28 }, (_, day) => `2024-02-${String(day + 1).padStart(2, '0')}`)
  const layout = layOutBloodPressure(
    [measured('2023-01-01', null), ...days.map((day) => measured(day, 120))],
    [],
    320,
    150,
  )!
  expect(layout.systolic).toHaveLength(28)
  const places = layout.dates.map(({ x }) => x)
  expect(places[0]).toBe(304)
  expect(places.every((x, index) => index === 0 || places[index - 1]! - x >= 14)).toBe(true)
  expect(layOutBloodPressure([measured('2023-01-01', null)], [], 320, 150)).toBeNull()
})

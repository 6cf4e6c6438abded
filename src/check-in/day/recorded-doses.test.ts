import { expect, test } from 'vitest'
import { setRecordedTotal, toggleRecordedDose } from '@/check-in/day/recorded-doses'

const medication = {
  medicationId: 'm',
  name: '醋酸泼尼松',
  doseAmounts: [0.1, 0, 0.2],
  takenDoseIndices: [2],
  takenDoses: 1,
  takenPills: 0.2,
  doseNotes: { 2: '左腹' },
}

test('a dose is ticked off with its amount, and taken back with its note', () => {
  const both = toggleRecordedDose(medication, 0)
  expect(both).toEqual({
    ...medication,
    takenDoseIndices: [0, 2],
    takenDoses: 2,
    takenPills: 0.3,
  })
  const first = toggleRecordedDose(both, 2)
  expect(first).toMatchObject({ takenDoseIndices: [0], takenDoses: 1, takenPills: 0.1 })
  expect(first).not.toHaveProperty('doseNotes')
})

test('a slot without a dose, and a day that only has a total, have nothing to tick off', () => {
  const total = { medicationId: 'm', name: '羟氯喹', takenPills: 2 }
  expect(toggleRecordedDose(medication, 1)).toBe(medication)
  expect(toggleRecordedDose(medication, 7)).toBe(medication)
  expect(toggleRecordedDose(total, 0)).toBe(total)
})

test.each([-1, 101, NaN, Infinity])('%d is no amount for a day', (amount) => {
  expect(() => setRecordedTotal(medication, amount)).toThrow('INVALID_AMOUNT')
})

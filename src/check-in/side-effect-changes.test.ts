import { expect, test } from 'vitest'
import { withSideEffects } from '@/check-in/side-effect-changes'

test('Changing a side effect leaves those that the person did not see', () => {
  const symptoms = {
    mood: 'calm' as const,
    medicationSideEffects: ['头痛', '恶心', '脱发'],
    medicationSideEffectsByMedication: { 羟氯喹: ['恶心'], 环磷酰胺: ['脱发'] },
  }
  expect(withSideEffects(symptoms, { 羟氯喹: ['恶心'] }, { 羟氯喹: ['腹泻'] })).toEqual({
    mood: 'calm',
    medicationSideEffects: ['头痛', '脱发', '腹泻'],
    medicationSideEffectsByMedication: { 羟氯喹: ['腹泻'], 环磷酰胺: ['脱发'] },
  })
})

test('An effect goes with the last medicine that had it, and leaves no empty lists', () => {
  const both = { 羟氯喹: ['恶心'], 环磷酰胺: ['恶心'] }
  const symptoms = {
    medicationSideEffects: ['恶心'],
    medicationSideEffectsByMedication: both,
  }
  const one = withSideEffects(symptoms, both, { 羟氯喹: ['恶心'], 环磷酰胺: [] })
  expect(one).toEqual({
    medicationSideEffects: ['恶心'],
    medicationSideEffectsByMedication: { 羟氯喹: ['恶心'] },
  })
  expect(withSideEffects(one, { 羟氯喹: ['恶心'] }, {})).toEqual({})
})

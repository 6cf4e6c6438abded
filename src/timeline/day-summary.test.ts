import { expect, test } from 'vitest'
import type { CheckInMedication } from '@/check-in/check-in'
import type { CheckInSymptoms } from '@/check-in/check-in-symptoms'
import { dailySummary, medicationSideEffectGroups } from '@/timeline/day-summary'

const day = (symptoms: CheckInSymptoms, ...names: string[]) => ({
  symptoms,
  medications: names.map((name) => ({ name }) as CheckInMedication),
})

test.each<[CheckInSymptoms, string]>([
  [{}, '记录已保存'],
  [{ jointDiscomfort: 'none', fever: 'normal', rash: false }, '记录已保存'],
  [{ jointDiscomfort: 'mild', fever: 'low_fever' }, '关节轻微 · 低烧'],
  [{ mood: 'calm', fatigue: 'good', sleep: 'poor', rash: true }, '平和 · 精神不错 · 没睡好'],
  [{ medicationSideEffects: ['恶心', '头痛'] }, '用药相关不适 2 项'],
])('%j in one line', (symptoms, summary) => {
  expect(dailySummary(day(symptoms))).toBe(summary)
})

test('side effects stand in the order of the medicines, those of others last', () => {
  const byMedication = {
    停用的药: ['乏力'],
    泼尼松: [' 失眠 ', '', '失眠'],
    羟氯喹: ['恶心'],
    空: [],
  }
  const symptoms = { medicationSideEffectsByMedication: byMedication }
  expect(medicationSideEffectGroups(day(symptoms, '羟氯喹', '泼尼松'))).toEqual([
    { medicationName: '羟氯喹', effects: ['恶心'] },
    { medicationName: '泼尼松', effects: ['失眠'] },
    { medicationName: '停用的药', effects: ['乏力'] },
  ])
})

test('effects that were noted without a medicine stay beside those with one', () => {
  const older = { medicationSideEffects: ['头痛', '手抖'] }
  const unassigned = { medicationName: null, effects: ['头痛', '手抖'] }
  expect(medicationSideEffectGroups(day(older))).toEqual([unassigned])
  const both = {
    medicationSideEffects: ['头痛', '手抖', '恶心'],
    medicationSideEffectsByMedication: { ' ': ['恶心'], 羟氯喹: [' '], 泼尼松: ['恶心'] },
  }
  const groups = [{ medicationName: '泼尼松', effects: ['恶心'] }, unassigned]
  expect(medicationSideEffectGroups(day(both))).toEqual(groups)
  expect(dailySummary(day(both))).toBe('用药相关不适 3 项')
})

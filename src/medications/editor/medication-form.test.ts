import { afterEach, beforeEach, expect, test } from 'vitest'
import { changeFrequency, changeShape, changeTime } from '@/medications/editor/dose-schedule'
import {
  estimateStock,
  findFormProblem,
  findMedicationChanges,
  isDueTooOften,
  type MedicationForm,
  newMedicationForm,
  readMedicationForm,
  writeMedicationForm,
} from '@/medications/editor/medication-form'
import { medicationsApi } from '@/medications/medication-store'
import { planMedication } from '@/medications/plan.fixture'
import { runClock, stopClock } from '@/platform/clock.node'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

beforeEach(() => stopClock('2026-03-05T08:00:00'))
afterEach(runClock)

const fill = (changes: Partial<MedicationForm>) => ({
  ...newMedicationForm(),
  name: '羟氯喹',
  ...changes,
})

test.each<[Partial<MedicationForm>, string | undefined]>([
  [{}, undefined],
  [{ name: '  ' }, '请填写药物名称'],
  [{ freqMode: 'weekly', weekdays: [] }, '请选择服药星期'],
  [{ freqMode: 'daily', weekdays: [] }, undefined],
  [{ hasEndDate: true }, '请选择结束日期'],
  [{ hasEndDate: true, endDate: '2026-03-04' }, '结束日期不能早于开始日期'],
  [{ hasEndDate: true, endDate: '2026-03-05' }, undefined],
  [{ endDate: '2026-03-04' }, undefined],
])('%o: %s', (changes, problem) => {
  expect(findFormProblem(fill(changes))?.[0]).toBe(problem)
})

test.each<[Partial<MedicationForm>, boolean]>([
  [{ name: '羟氯喹' }, false],
  [{}, true],
  [{ freqMode: 'weekly' }, true],
  [{ freqMode: 'weekly', weekdays: [3] }, false],
  [{ freqMode: 'interval', intervalDays: 3 }, true],
  [{ freqMode: 'interval', intervalDays: 7 }, false],
  [{ freqMode: 'cycle', cycle: { on: 1, off: 6 } }, false],
])('methotrexate with %o is due too often: %s', (changes, expected) => {
  expect(isDueTooOften(fill({ name: '甲氨蝶呤', ...changes }))).toBe(expected)
})

test('a name is enough for a new plan', () => {
  expect(writeMedicationForm(fill({ name: ' 羟氯喹 ', colorKey: 'mint' }))).toEqual({
    name: '羟氯喹',
    strength: null,
    freqMode: 'daily',
    weekdays: [0, 2, 4],
    times: ['08:00', '20:00'],
    doseCount: 2,
    doseAmounts: [1, 1],
    pillsPerTime: 1,
    dayDoses: null,
    shape: 'round',
    reminder: false,
    startDate: '2026-03-05',
    endDate: null,
    colorKey: 'mint',
    recordNoteEnabled: false,
    stockTracking: true,
    stock: 30,
    buyReminder: true,
    buyLeadDays: 7,
  })
})

test('what belongs to a switch that is off is not saved', () => {
  const form = fill({ stockTracking: false, endDate: '2026-05-01', strength: ' ' })
  expect(writeMedicationForm(form)).toMatchObject({
    buyReminder: false,
    endDate: null,
    strength: null,
  })
  const syringe = { ...form, ...changeShape(form, 'syringe') }
  expect(writeMedicationForm(syringe)).toMatchObject({ recordNoteEnabled: true })
})

test('of a stored plan only what the person changed is written, and the schedule as one', () => {
  const plan = planMedication({ endDate: '2026-05-01', strength: '0.2g' })
  const stored = readMedicationForm(plan)
  expect(plan).toMatchObject(writeMedicationForm(stored))
  const changesBy = (edits: Partial<MedicationForm>) =>
    findMedicationChanges(stored, { ...stored, ...edits })
  expect(changesBy({})).toEqual({})
  expect(changesBy({ strength: '0.1g ', hasEndDate: false })).toEqual({
    strength: '0.1g',
    endDate: null,
  })
  const { times, doseAmounts, doseCount, freqMode } = plan
  expect(changesBy(changeTime(stored, 0, '06:30'))).toMatchObject({
    times: ['06:30', ...times.slice(1)],
    doseAmounts,
    doseCount,
    freqMode,
  })
})

test.each<[Partial<MedicationForm>, Partial<MedicationForm>]>([
  // As the greeting saves a medicine.
  [
    { stockTracking: false, buyReminder: true },
    { stockTracking: true, buyReminder: false },
  ],
  [
    { shape: 'round', recordNoteEnabled: true },
    { shape: 'syringe', recordNoteEnabled: false },
  ],
])('a plan with %o that gets %o is stored so', async (before, edits) => {
  await openNewRecord()
  const { data: plan } = await medicationsApi.create({ name: '羟氯喹', ...before })
  const stored = readMedicationForm(plan)
  const changes = findMedicationChanges(stored, { ...stored, ...edits })
  expect((await medicationsApi.update(plan.id, changes)).data).toMatchObject(edits)
})

test('the stock is estimated as the form stands, saved or not', () => {
  const form = fill({})
  expect(estimateStock(form)).toMatchObject({ daysLeft: 15, perDayLabel: '2' })
  const interval = { ...form, ...changeFrequency(form, 'interval'), intervalDays: 3 }
  expect(estimateStock(interval)).toMatchObject({ daysLeft: 45 })
  expect(estimateStock({ ...form, hasEndDate: true, endDate: '2026-03-07' })).toMatchObject({
    emptyReason: 'course_complete',
  })
})

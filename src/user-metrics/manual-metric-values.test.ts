import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { clock } from '@/platform/clock'
import {
  localManualMetricDateToIso,
  type ManualMetricEntryInput,
  prepareManualMetricEntryValues,
} from '@/user-metrics/manual-metric-values'

const NOW = new Date(2026, 2, 5, 14, 30)

beforeEach(() => {
  vi.spyOn(clock, 'now').mockReturnValue(NOW.getTime())
})
afterEach(() => vi.restoreAllMocks())

const typed: ManualMetricEntryInput = {
  metricId: 'a',
  inputKind: 'numeric',
  observedDate: '2026-03-05',
  resultRaw: ' 5.2 ',
  normalizedValue: 5.2,
  normalizedUnit: ' mmol/L ',
  referenceLow: 3.9,
  referenceHigh: 6.1,
  sourceKind: 'manual_self',
  hospitalName: '云汀医院',
  doctorName: '王',
  departmentName: '风湿科',
  note: ' 空腹 ',
}
const asText = { inputKind: 'text', resultRaw: '阴性', normalizedValue: null } as const

test('a value keeps what belongs to where it was measured', () => {
  const prepared = {
    observedAt: new Date(2026, 2, 5).toISOString(),
    resultRaw: '5.2',
    normalizedValue: 5.2,
    normalizedUnit: 'mmol/L',
    referenceLow: 3.9,
    referenceHigh: 6.1,
    hospitalName: null,
    doctorName: null,
    departmentName: null,
    note: '空腹',
  }
  expect(prepareManualMetricEntryValues(typed, 'numeric')).toEqual(prepared)
  const atHospital = { ...typed, sourceKind: 'manual_hospital', doctorName: ' ' } as const
  expect(prepareManualMetricEntryValues(atHospital, 'numeric')).toEqual({
    ...prepared,
    hospitalName: '云汀医院',
    departmentName: '风湿科',
    note: null,
  })
  expect(prepareManualMetricEntryValues({ ...typed, ...asText }, 'ordinal')).toMatchObject({
    normalizedUnit: null,
    referenceLow: null,
    referenceHigh: null,
  })
})

test.each(['<5', '≥ 1,000', '3-5', '3 至 5'])('%s has no number to draw', (resultRaw) => {
  const { normalizedValue } = prepareManualMetricEntryValues({ ...typed, resultRaw }, 'numeric')
  expect(normalizedValue).toBeNull()
})

test('the typed text decides on its number', () => {
  const entry = { ...typed, resultRaw: '7,200', normalizedValue: 7.2 }
  expect(prepareManualMetricEntryValues(entry, 'numeric').normalizedValue).toBe(7200)
})

test.each<[string, Partial<ManualMetricEntryInput>, 'numeric' | 'ordinal']>([
  ['KIND_MISMATCH', {}, 'ordinal'],
  ['KIND_MISMATCH', asText, 'numeric'],
  ['KIND_MISMATCH', { ...asText, normalizedValue: 1 }, 'ordinal'],
  ['VALUE_REQUIRED', { resultRaw: ' ' }, 'numeric'],
  ['NUMBER_INVALID', { normalizedValue: null }, 'numeric'],
  ['NUMBER_INVALID', { normalizedValue: NaN }, 'numeric'],
  ['NUMBER_INVALID', { referenceLow: Infinity }, 'numeric'],
  ['REFERENCE_INVALID', { referenceLow: 7 }, 'numeric'],
  ['REFERENCE_INVALID', { ...asText, referenceLow: 7 }, 'ordinal'],
  ['HOSPITAL_REQUIRED', { sourceKind: 'manual_hospital', hospitalName: ' ' }, 'numeric'],
  ['DATE_INVALID', { observedDate: '2026-02-30' }, 'numeric'],
  ['DATE_IN_FUTURE', { observedDate: '2026-03-06' }, 'numeric'],
])('%s: %o for a series that is %s', (code, wrong, valueKind) => {
  const prepare = () => prepareManualMetricEntryValues({ ...typed, ...wrong }, valueKind)
  expect(prepare).toThrow(`MANUAL_METRIC_${code}`)
})

test.each(['', '2026-2-05', '2026-00-05', '2026-13-05', '0099-01-01', '2026-03-05T00:00'])(
  '"%s" is no day',
  (date) => expect(() => localManualMetricDateToIso(date)).toThrow('MANUAL_METRIC_DATE_INVALID'),
)

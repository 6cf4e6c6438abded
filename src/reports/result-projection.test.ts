import { expect, test } from 'vitest'
import { projectLocalObservation, projectLocalResult } from '@/reports/result-projection'
import type { ReportItem } from '@/results/report-item'

const crp = (known: Partial<ReportItem>): ReportItem => ({
  id: 'line',
  reportId: 'report',
  rawName: 'C反应蛋白',
  indicatorKey: 'crp',
  unitRaw: 'mg/L',
  verificationStatus: 'verified',
  ...known,
})

test.each([
  ['5.6', 5.6],
  [' 5,6 ', 5.6],
  ['５．６', 5.6],
  ['1,234.5', 1234.5],
  ['-0.5', -0.5],
  ['0', 0],
  ['<0.5', null],
  ['3-5', null],
])('%s is a number or a limit', (resultRaw, number) => {
  expect(projectLocalResult(crp({ resultRaw }))).toMatchObject({
    value: { kind: 'numeric' },
    rawNumericValue: number,
    normalizedValue: number,
  })
})

test.each([
  ['5.6↑', 'text'],
  ['阴性', 'ordinal'],
  ['1:160', 'categorical'],
])('%s is no number, whatever the service read', (resultRaw, kind) => {
  const projection = projectLocalResult(crp({ resultRaw, resultNumeric: 5.6 }))
  expect(projection).toMatchObject({
    value: { kind },
    rawNumericValue: null,
    normalizedValue: null,
  })
})

const rule = (multiplier: number, safeAutoConvert = true) => ({
  fromUnit: 'mg/dl',
  toUnit: 'mg/L',
  multiplier,
  offset: 0,
  safeAutoConvert,
})

test.each<[string, Partial<ReportItem>, [number | null, string | null, number | null]]>([
  ['converted by the catalogue', { unitRaw: 'mg/dL' }, [20, 'mg/L', 10]],
  ['written differently', { unitRaw: 'MG / l' }, [2, 'mg/L', 1]],
  ['unknown', { unitRaw: 'IU/mL' }, [2, 'IU/mL', 1]],
  ['missing', { unitRaw: null }, [2, null, 1]],
  [
    'converted by the rules of the line',
    { unitRaw: 'mg/dL', indicator: { unitConversions: [rule(7, false), rule(11)] } },
    [22, 'mg/L', 11],
  ],
  [
    'open to doubt',
    { unitRaw: 'mg/dL', indicator: { unitConversions: [rule(10), rule(11)] } },
    [2, 'mg/dL', 1],
  ],
])('a value whose unit is %s', (_, known, [value, unit, low]) => {
  const line = crp({ resultRaw: '2', referenceRangeRaw: '>1', ...known })
  expect(projectLocalResult(line)).toMatchObject({
    normalizedValue: value,
    normalizedUnit: unit,
    normalizedRefLow: low,
    normalizedRefHigh: null,
  })
})

test('a line whose unit and range name the same power is judged in that unit', () => {
  const load = { rawName: 'EB病毒DNA', indicatorKey: null, resultRaw: '350' }
  const printed = { unitRaw: '10^3 copies/mL', referenceRangeRaw: '0-1.0*10^3 copies/mL' }
  expect(projectLocalResult(crp({ ...load, ...printed }))).toMatchObject({
    normalizedValue: 350,
    normalizedRefHigh: 1,
  })
})

const report = {
  id: 'local',
  serverId: 'report',
  reportDate: '2026-01-05',
  createdAt: '2026-01-06T08:00:00.000Z',
  hospitalName: '云汀医院',
  reportType: null,
}

test('a line that only a key identifies stands on the trend of its indicator', () => {
  expect(projectLocalObservation(crp({ resultRaw: '5,6' }), report)).toMatchObject({
    id: 'local-obs:report:line',
    indicatorId: null,
    indicatorKey: 'crp',
    indicatorNameZh: 'C反应蛋白',
    observedAt: '2026-01-05',
    rawValue: '5,6',
    normalizedValue: 5.6,
    sourceReportId: 'report',
  })
  expect(projectLocalObservation(crp({}), report, 'earlier')?.id).toBe('earlier')
})

test('a converted value has no more digits than it needs', () => {
  const c3 = crp({ indicatorKey: 'c3', resultRaw: '95', unitRaw: 'mg/dL' })
  expect(projectLocalResult(c3).normalizedValue).toBe(0.95)
})

test('white cells are counted in thousands where the comma says so', () => {
  const line = crp({ indicatorKey: 'wbc', resultRaw: '7,200', unitRaw: '/µL' })
  const projection = projectLocalResult({ ...line, referenceRangeRaw: '3,500-9,500' })
  expect(projection).toMatchObject({
    normalizedValue: 7.2,
    normalizedUnit: '10^9/L',
    normalizedRefLow: 3.5,
    normalizedRefHigh: 9.5,
  })
})

test.each<[string, Partial<ReportItem>, number, number]>([
  ['decides', { resultNumeric: 1.025 }, 1.025, 1.03],
  ['decides for the result, too', { referenceLow: 1.005 }, 1.025, 1.03],
  ['says the same', { resultNumeric: 1025 }, 1025, 1030],
  [
    'says the same, whatever that of the range says',
    { resultNumeric: 1025, referenceLow: 1.005 },
    1025,
    1030,
  ],
  ['is another one', { resultNumeric: 25 }, 1025, 1030],
])('beside "1,025" the number that the service read %s', (_, delivered, value, high) => {
  const line = crp({ resultRaw: '1,025', referenceRangeRaw: '1,005-1,030', ...delivered })
  expect(projectLocalResult(line)).toMatchObject({
    normalizedValue: value,
    normalizedRefHigh: high,
  })
})

test.each<[string, Partial<ReportItem>]>([
  ['untracked', { matchReason: '[user_untracked]' }],
  ['free text', { matchReason: '[user_raw_text]' }],
  ['not preferred', { isPreferredForCoreTrend: false }],
  ['of an indicator without a trend', { indicator: { trendable: false } }],
  ['unknown', { indicatorKey: null }],
])('a line that is %s stands on no trend of an indicator', (_, known) => {
  expect(projectLocalObservation(crp({ resultRaw: '5.6', ...known }), report)).toBeNull()
})

test('free text is never a number, and has no indicator', () => {
  const line = crp({ resultRaw: '5.6', matchReason: '[user_raw_text]' })
  expect(projectLocalResult(line)).toMatchObject({
    key: null,
    indicator: null,
    value: { kind: 'text' },
    rawNumericValue: null,
  })
})

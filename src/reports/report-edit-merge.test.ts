import { expect, test } from 'vitest'
import { mergeLocalReportEdit } from '@/reports/report-edit-merge'
import type { LabReportHeader, LabReportMaterialData } from '@/results/lab-report-data'
import type { ReportItem } from '@/results/report-item'

const line = (id: string, known: Partial<ReportItem> = {}): ReportItem => ({
  id,
  reportId: 'report',
  rawName: id,
  resultRaw: '1',
  verificationStatus: 'verified',
  ...known,
})
const report = (items: ReportItem[], known: Partial<LabReportHeader> = {}) => ({
  report: { id: 'report', ...known },
  items,
})
const onTrend = (metricId: string): Partial<ReportItem> => ({
  trendAssignmentMode: 'existing',
  trendTargetMetricId: metricId,
})

test.each<[string, Partial<ReportItem>, Partial<ReportItem>, Partial<ReportItem>]>([
  [
    "the person's result and the trend that the line was moved to",
    { resultRaw: '2' },
    onTrend('moved'),
    { ...onTrend('moved'), resultRaw: '2' },
  ],
  [
    "the person's result, without the unit and range that another one got meanwhile",
    { resultRaw: '94' },
    { resultRaw: '0.92', unitRaw: 'g/L', referenceRangeRaw: '0.9-1.8' },
    { resultRaw: '94', unitRaw: null, referenceRangeRaw: null },
  ],
  [
    "the person's trend, without the indicator that the line was given meanwhile",
    onTrend('chosen'),
    { indicatorKey: 'crp', canonicalName: 'C反应蛋白', resultRaw: '3' },
    { ...onTrend('chosen'), indicatorKey: null, canonicalName: null, resultRaw: '3' },
  ],
  [
    'a value that the person cleared',
    { resultRaw: undefined },
    { methodRaw: '比浊法' },
    { resultRaw: null, methodRaw: '比浊法' },
  ],
])('a line that both sides changed has %s', (_, edit, change, expected) => {
  const merged = mergeLocalReportEdit(
    report([line('a', change)]),
    report([line('a', edit)]),
    report([line('a')]),
  )
  expect(merged.items).toEqual([expect.objectContaining({ ...line('a'), ...expected })])
})

test('what is absent counts as null, and an indicator in another order as another one', () => {
  const indicator = { key: 'crp', displayNameZh: 'C反应蛋白' }
  const mergeIndicator = (edited: ReportItem['indicator']) =>
    mergeLocalReportEdit(
      report([line('a', { indicatorKey: 'esr', methodRaw: '比浊法' })]),
      report([line('a', { indicator: edited, methodRaw: null })]),
      report([line('a', { indicator })]),
    ).items[0]
  expect(mergeIndicator({ ...indicator })).toMatchObject({
    indicatorKey: 'esr',
    methodRaw: '比浊法',
  })
  const reordered = { displayNameZh: 'C反应蛋白', key: 'crp' }
  expect(mergeIndicator(reordered)).toMatchObject({ indicatorKey: 'crp' })
})

test('lines stay removed and stay added, whichever side did it', () => {
  const merged: LabReportMaterialData = mergeLocalReportEdit(
    report([line('a', { resultRaw: '3' }), line('added meanwhile'), line('b')]),
    report([line('b'), line('removed meanwhile', { resultRaw: '2' }), line('client:1')]),
    report([line('a'), line('b'), line('removed meanwhile')]),
  )
  expect(merged.items.map(({ id }) => id)).toEqual(['b', 'client:1', 'added meanwhile'])
})

test('the header takes what the person changed', () => {
  const baseline = { hospitalName: '云汀', doctorName: '王', patientName: '安' }
  const merged = mergeLocalReportEdit(
    report([], { ...baseline, hospitalName: '澜川', departmentName: '肾内科' }),
    report([], { ...baseline, doctorName: null }),
    report([], baseline),
  )
  expect(merged.report).toEqual({
    id: 'report',
    hospitalName: '澜川',
    departmentName: '肾内科',
    doctorName: null,
    patientName: '安',
  })
})

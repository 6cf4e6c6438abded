import { expect, test } from 'vitest'
import type { ReportItem } from '@/results/report-item'
import { reportItemValueContext } from '@/user-metrics/report-line-values'

const line = (known: Partial<ReportItem>): ReportItem => ({
  id: 'line',
  reportId: 'report',
  rawName: '抗核抗体',
  verificationStatus: 'verified',
  ...known,
})

test.each<[string, Partial<ReportItem>]>([
  ['titer', { resultRaw: '1:320' }],
  ['titer', { resultRaw: ' 1 : 80 ', resultNumeric: 80 }],
  ['qualitative_6', { resultRaw: '＋＋' }],
  ['qualitative_6', { resultRaw: '+ +' }],
  ['qualitative_6', { resultRaw: '弱阳性' }],
  ['qualitative_6', { resultRaw: 'NEGATIVE' }],
  ['qualitative_6', { resultRaw: '－' }],
  ['qualitative_6', { resultRaw: '—' }],
  ['categorical', { resultRaw: '黄色', rawName: '尿颜色' }],
  ['categorical', { resultRaw: '核颗粒型', rawName: 'ANA Pattern' }],
  ['text', { resultRaw: ' ', rawName: '尿颜色' }],
  ['text', { resultRaw: '见说明' }],
  ['numeric', { resultRaw: '<0.5', resultNumeric: 0.5 }],
  ['numeric', { resultRaw: '<0.5' }],
  ['numeric', { resultRaw: '3-5' }],
  ['numeric', { resultRaw: '5.6' }],
  ['numeric', { resultRaw: '0', resultNumeric: 0 }],
  ['text', { resultRaw: '1:320', matchReason: '[user_raw_text]' }],
  ['numeric', { resultRaw: '阴性', indicator: { valueType: 'numeric' } }],
  ['titer', { resultRaw: '阴性', indicator: { valueType: 'titer' } }],
])('a result is read as %s: %o', (scale, known) => {
  const { valueKind, statusScale } = reportItemValueContext(line(known))
  expect(statusScale ?? valueKind).toBe(scale)
})

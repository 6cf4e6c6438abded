import { expect, test } from 'vitest'
import { getLocalIndicatorByKey, type LocalIndicatorCandidate } from '@/indicators/indicator-search'
import type { ReportItem } from '@/results/report-item'
import { resolveReportCoreIndicatorTargets } from '@/user-metrics/core-indicator-targets'

const line: ReportItem = {
  id: 'line',
  reportId: 'report',
  rawName: '抗dsDNA',
  verificationStatus: 'verified',
}
const quantitative = getLocalIndicatorByKey('anti_dsdna_quantitative')!
const qualitative = getLocalIndicatorByKey('anti_dsdna_qualitative')!
const pair = [quantitative, qualitative]

test.each([
  ['anti_dsdna_quantitative', { resultRaw: '12', resultNumeric: 12, unitRaw: 'IU/mL' }],
  ['anti_dsdna_qualitative', { resultRaw: '阴性' }],
  ['anti_dsdna_quantitative', { resultRaw: '<10', unitRaw: 'IU/mL' }],
])('indicators of one project are one choice, of which the line takes %s', (key, known) => {
  const [target, ...others] = resolveReportCoreIndicatorTargets({ ...line, ...known }, pair)
  expect(others).toEqual([])
  expect(target).toMatchObject({
    id: 'project:anti_dsdna',
    candidates: pair,
    selectedCandidate: { key },
    indicatorIds: ['catalog:anti_dsdna_qualitative', 'catalog:anti_dsdna_quantitative'],
    canonicalUnit: null,
  })
})

const named = (
  key: string,
  displayNameZh: string,
  displayNameEn: string,
  abbreviation: string,
): LocalIndicatorCandidate => ({ ...qualitative, key, displayNameZh, displayNameEn, abbreviation })

test.each([
  [
    'a common name loses what tells them apart',
    named('a', '抗核抗体（定性）', 'ANA (Qualitative)', 'ANA'),
    named('b', '抗核抗体 (滴度) ', 'ana (titer)', 'ANA (titer)'),
    ['抗核抗体', 'ANA', 'ANA'],
  ],
  [
    'otherwise the first is named in full',
    named('a', '抗核抗体（定性）', 'ANA (qualitative)', 'ANA'),
    named('b', '抗Sm抗体', 'Anti-Sm', 'Sm'),
    ['抗核抗体（定性）', 'ANA (qualitative)', null],
  ],
])('%s', (_, one, other, names) => {
  const [target] = resolveReportCoreIndicatorTargets(line, [one, other])
  expect([target?.displayNameZh, target?.displayNameEn, target?.abbreviation]).toEqual(names)
})

test('choices stand in the order of their Chinese names', () => {
  const candidates = ['crp', 'c3', 'wbc'].map((key) => getLocalIndicatorByKey(key)!)
  const targets = resolveReportCoreIndicatorTargets(line, candidates)
  expect(targets.map(({ displayNameZh }) => displayNameZh)).toEqual([
    '白细胞计数',
    '补体C3',
    'C反应蛋白',
  ])
})

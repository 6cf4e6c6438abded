import { expect, test } from 'vitest'
import { unitKey } from '@/indicators/unit-key'
import { stableUserMetricHash } from '@/indicators/user-metric-hash'
import { normalizeUserMetricText } from '@/indicators/user-metric-text'
import { normalizeUserMetricUnit } from '@/indicators/user-metric-unit'

// Rows on people's phones are found by these texts: none of them may ever change.

test('names', () => {
  expect(normalizeUserMetricText(' Anti－dsDNA\u3000（定量） ')).toBe('anti-dsdna(定量)')
  expect(normalizeUserMetricText('IGG')).toBe('igg')
  expect(normalizeUserMetricText(null)).toBe('')
})

test.each<[unit: string | null, ofMetric: string | null, ofReport: string | null]>([
  ['ＭＧ／ｄＬ', 'mg/dl', 'ｍｇ／ｄｌ'],
  ['mIU / mL', 'miu/ml', 'miu/ml'],
  ['µmol/L', 'umol/l', 'umol/l'],
  ['μmol/L', 'umol/l', 'umol/l'],
  ['×10^9/L', '10^9/l', '10^9/l'],
  ['×10⁹/L', '10^9/l', '10^9/l'],
  ['X10^9/L', '10^9/l', '10^9/l'],
  ['*10^12/L', '10^12/l', '10^12/l'],
  ['109/L', '10^9/l', '10^9/l'],
  ['x10E12/L', '10e12/l', '10e12/l'],
  ['10*9/L', '10*9/l', '10*9/l'],
  ['10x9/L', '10x9/l', '10*9/l'],
  ['100/uL', '10^0/ul', '10^0/ul'],
  ['1000/uL', '10^00/ul', '10^00/ul'],
  [' \u3000', null, null],
  [null, null, null],
])('the unit %s', (unit, ofMetric, ofReport) => {
  expect(normalizeUserMetricUnit(unit)).toBe(ofMetric)
  expect(unitKey(unit)).toBe(ofReport)
})

test('hashes', () => {
  expect(['', 'abc', '尿'].map(stableUserMetricHash)).toEqual(['ztntfp', '7aigaz', 'g61vny'])
})

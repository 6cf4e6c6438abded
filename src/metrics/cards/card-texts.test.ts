import { expect, it } from 'vitest'
import { shownResult } from '@/metrics/cards/card-texts'

const G_PER_L = { normalizedUnit: 'g/L', rawUnit: 'mg/dL' }

it.each([
  ['a number', { normalizedValue: 12.34, rawValue: '1234', ...G_PER_L }, '12.3', 'g/L'],
  [
    'one whose range is narrow',
    { normalizedValue: 1.0176, normalizedReferenceLow: 1.003, normalizedReferenceHigh: 1.03 },
    '1.018',
    '',
  ],
  [
    'a limit, in the unit that it was printed in',
    { normalizedValue: 0.3, rawValue: '<30', chartable: false, ...G_PER_L },
    '<30',
    'mg/dL',
  ],
  ['words', { normalizedValue: null, rawValue: '见报告' }, '见报告', ''],
  ['nothing', {}, '—', ''],
])('shows %s', (_, observation, value, unit) => {
  expect(shownResult(observation)).toEqual({ value, unit })
})

import { expect, test } from 'vitest'
import { findLocalBuiltInUnitConversion } from '@/indicators/built-in-unit-conversions'

test.each<[from: string | null, to: string | null, multiplier: number | null]>([
  ['mg', 'g', 0.001],
  ['g', 'mg', 1000],
  ['µg', 'mg', 0.001],
  ['mg', 'ug', 1000.0000000000001],
  ['ug', 'kg', 9.999999999999999e-10],
  ['mIU/mL', 'IU/mL', 0.001],
  ['U/L', 'mU/L', 1000],
  ['RU/ml', 'mRU/ml', 1000],
  ['IU/L', 'U/L', null],
  ['IU/L', 'mIU/mL', null],
  ['mg/dL', 'g/L', null],
  ['mg', 'ＭＧ', null],
  ['mg', null, null],
])('from %s to %s', (from, to, multiplier) => {
  expect(findLocalBuiltInUnitConversion(from, to)?.multiplier ?? null).toBe(multiplier)
})

test('a conversion names the units as they are written', () => {
  expect(findLocalBuiltInUnitConversion(' mIU/mL ', 'IU/mL')).toEqual({
    indicatorId: 'builtin:activity-prefix',
    fromUnit: 'mIU/mL',
    toUnit: 'IU/mL',
    multiplier: 0.001,
    offset: 0,
    safeAutoConvert: true,
  })
})

import { describe, expect, test } from 'vitest'
import {
  allowsSeparateUnitLane,
  checkLocalMetricCompatibility,
  checkUserConfirmedMetricLaneCompatibility,
  findLocalReviewedUnitConversion,
  type MetricLaneProfile,
} from '@/indicators/lane-compatibility'

const lane = (known: Partial<MetricLaneProfile> = {}): MetricLaneProfile => ({
  valueKind: 'numeric',
  specimenFamily: null,
  standardUnitRaw: null,
  statusScale: null,
  methodKeys: [],
  ...known,
})
const unit = (standardUnitRaw: string | null) => lane({ standardUnitRaw })

const GLUCOSE = {
  indicatorId: 'glucose',
  fromUnit: 'mmol/L',
  toUnit: 'mg/dL',
  multiplier: 18,
  offset: 0,
  safeAutoConvert: true,
}

describe('the conversion between two lanes', () => {
  const find = (from: string | null, to: string | null, rule = GLUCOSE, allowed = ['glucose']) =>
    findLocalReviewedUnitConversion(unit(from), unit(to), [rule], allowed)?.multiplier ?? null

  test('holds in its own direction, for its own indicator', () => {
    expect(find('MMOL / L', 'mg/dl')).toBe(18)
    expect(find('mg/dL', 'mmol/L')).toBeNull()
    expect(find('mmol/L', 'mg/dL', GLUCOSE, ['urea'])).toBeNull()
    expect(find('mmol/L', 'mg/dL', { ...GLUCOSE, safeAutoConvert: false })).toBeNull()
  })

  test('is built in before it is reviewed, and needless within one unit', () => {
    const reviewed = { ...GLUCOSE, fromUnit: 'mg', toUnit: 'g' }
    expect(find('mg', 'g', reviewed)).toBe(0.001)
    expect(find('mg/L', 'ＭＧ／Ｌ')).toBeNull()
    expect(find(null, null)).toBeNull()
  })
})

type Known = Partial<MetricLaneProfile>

test.each<
  [what: string, joining: Known, lane: Known, code: string | null, confirmed: string | null]
>([
  ['alike', { standardUnitRaw: 'mg/L' }, { standardUnitRaw: 'MG/L' }, null, null],
  ['another kind', { valueKind: 'text' }, {}, 'VALUE_KIND_CONFLICT', 'VALUE_KIND_CONFLICT'],
  [
    'another specimen',
    { specimenFamily: 'blood' },
    { specimenFamily: 'urine' },
    'SPECIMEN_CONFLICT',
    null,
  ],
  ['a specimen and none', { specimenFamily: 'blood' }, {}, null, null],
  [
    'a scale and none',
    { statusScale: 'titer' },
    {},
    'STATUS_SCALE_CONFLICT',
    'STATUS_SCALE_CONFLICT',
  ],
  ['fewer methods', { methodKeys: ['a'] }, { methodKeys: ['a', 'b'] }, 'METHOD_CONFLICT', null],
  ['other methods', { methodKeys: ['a'] }, { methodKeys: ['b'] }, 'METHOD_CONFLICT', null],
  [
    'one method written twice',
    { methodKeys: ['ELISA', ' elisa', ''] },
    { methodKeys: ['elisa'] },
    null,
    null,
  ],
  ['a method and none', { methodKeys: ['a'] }, { methodKeys: [' '] }, null, null],
  ['a unit that converts', { standardUnitRaw: 'mg' }, { standardUnitRaw: 'g' }, null, null],
  [
    'a unit that does not',
    { standardUnitRaw: 'IU/L' },
    { standardUnitRaw: 'U/L' },
    'UNIT_NOT_CONVERTIBLE',
    'UNIT_NOT_CONVERTIBLE',
  ],
  [
    'a unit and none',
    { standardUnitRaw: 'mg' },
    {},
    'UNIT_NOT_CONVERTIBLE',
    'UNIT_NOT_CONVERTIBLE',
  ],
  [
    'grades with other units',
    { valueKind: 'ordinal', standardUnitRaw: 'IU/L' },
    { valueKind: 'ordinal', standardUnitRaw: 'U/L' },
    null,
    null,
  ],
])('lanes with %s', (_, joining, target, code, confirmed) => {
  const args = [lane(joining), lane(target), [], []] as const
  expect(checkLocalMetricCompatibility(...args)).toEqual({ compatible: !code, code })
  expect(checkUserConfirmedMetricLaneCompatibility(...args).code).toBe(confirmed)
})

test('only another unit leaves two lanes in one trend', () => {
  const check = (known: Known) =>
    allowsSeparateUnitLane(checkLocalMetricCompatibility(lane(known), lane(), [], []))
  expect(check({})).toBe(true)
  expect(check({ standardUnitRaw: 'mg' })).toBe(true)
  expect(check({ valueKind: 'text' })).toBe(false)
})

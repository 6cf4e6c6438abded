import { describe, expect, test } from 'vitest'
import type { UnitConversionRule } from '@/indicators/built-in-unit-conversions'
import { normalizeNumericLanesForDisplay, reviewedUnitConversionPath } from '@/trends/display-lanes'
import type { TrendPoint, TrendSeries } from '@/trends/trend-records'
import { normalizeNumericPoint } from '@/trends/trend-series'
import { pointWith, seriesWith } from '@/trends/trend-series.fixture'

const rule = (
  fromUnit: string,
  toUnit: string,
  multiplier: number,
  offset = 0,
): UnitConversionRule => ({
  indicatorId: 'creatinine',
  fromUnit,
  toUnit,
  multiplier,
  offset,
  safeAutoConvert: true,
})
const CREATININE = [rule('mg/dL', 'μmol/L', 88.4)]

/** Values such as "500 mg", each with a range up to twice the value, in the unit of their series. */
function numeric(
  metricId: string,
  standardUnitRaw: string | null,
  results: readonly string[],
  known: Partial<TrendSeries> = {},
) {
  const points = results.map((result, day) => {
    const [text = '', unit = null] = result.split(' ')
    const value = Number(text.replace('<', ''))
    const stored = pointWith({
      observedAt: `2026-01-0${day + 1}`,
      resultRaw: text,
      sourceNormalizedValue: value,
      sourceNormalizedUnit: unit,
      sourceReferenceLow: 0,
      sourceReferenceHigh: value * 2,
    })
    return normalizeNumericPoint(stored, standardUnitRaw, [])
  })
  return seriesWith({ metricId, standardUnitRaw, points, ...known })
}

const bring = (
  series: readonly TrendSeries[],
  conversions: readonly UnitConversionRule[] = [],
  domains: Record<string, string> = {},
) =>
  normalizeNumericLanesForDisplay(series, conversions, {
    indicatorDomains: (metricId) => new Set([domains[metricId] ?? 'creatinine']),
  })

const read = ({ normalizedValue, normalizedUnit, unitStatus, referenceHigh }: TrendPoint) => {
  const [value, high] = [normalizedValue, referenceHigh].map((n) => n && Number(n.toPrecision(6)))
  return `${value} ${normalizedUnit}, up to ${high}, ${unitStatus}`
}
const readAll = (series: readonly TrendSeries[]) => series.flatMap(({ points }) => points.map(read))

describe('values of one trend', () => {
  test('are drawn in one unit where the built-in conversions lead there', () => {
    const series = [numeric('a', 'mg', ['500 mg', '0 mg']), numeric('b', 'g', ['0.4 g'])]
    expect(readAll(bring(series))).toEqual([
      '0.5 g, up to 1, comparable',
      '0 g, up to 0, comparable',
      '0.4 g, up to 0.8, comparable',
    ])
  })

  test('go to the unit of a series rather than to one that only values have', () => {
    const series = [
      numeric('a', 'IU/L', ['2 IU/L']),
      numeric('b', null, ['500 mIU/L', '700 mIU/L']),
    ]
    expect(readAll(bring(series))).toEqual([
      '2 IU/L, up to 4, comparable',
      '0.5 IU/L, up to 1, comparable',
      '0.7 IU/L, up to 1.4, comparable',
    ])
  })

  test('are converted as reviewed only where all series are of that indicator', () => {
    const series = [numeric('a', 'mg/dL', ['1 mg/dL']), numeric('b', 'μmol/L', ['80 μmol/L'])]
    expect(readAll(bring(series, CREATININE))).toEqual([
      '88.4 μmol/L, up to 176.8, comparable',
      '80 μmol/L, up to 160, comparable',
    ])
    const apart = ['1 mg/dL, up to 2, comparable', '80 μmol/L, up to 160, comparable']
    expect(readAll(bring(series, CREATININE, { b: 'urea' }))).toEqual(apart)
    const unsafe = CREATININE.map((known) => ({ ...known, safeAutoConvert: false }))
    expect(readAll(bring(series, unsafe))).toEqual(apart)
  })

  test.each([
    ['肌酸激酶同工酶', 'U/L'],
    ['抗某某酶抗体', 'IU/L'],
    ['黄体生成素', 'IU/L'],
  ])('in international units of %s are drawn in %s', (displayName, unit) => {
    const series = [
      numeric('a', 'IU/L', ['10 IU/L', '12 IU/L'], { displayName }),
      numeric('b', 'U/L', ['11 U/L'], { displayName }),
    ]
    expect(bring(series)[0]?.points[0]).toMatchObject({ normalizedValue: 10, normalizedUnit: unit })
  })

  test('without a unit, or below a limit, get no number that they do not have', () => {
    const series = [numeric('a', 'g', ['3', '4 ?', '<500 mg', '1 g'])]
    expect(readAll(bring(series))).toEqual([
      '3 null, up to 6, separate',
      '4 ?, up to null, unconfirmed',
      'null g, up to 1, comparable',
      '1 g, up to 2, comparable',
    ])
  })
})

test('a series tells its newest value and range as they are drawn, but keeps a range of its own', () => {
  const results = ['1 g', '500 mg']
  const own = { referenceLow: 0, referenceHigh: 3 }
  const [lab, custom] = [
    numeric('a', 'g', results, own),
    numeric('b', 'g', results, { ...own, isCustom: true }),
  ].flatMap((series) => bring([series]))
  expect(lab).toMatchObject({
    latestNormalizedValue: 0.5,
    latestUnit: 'g',
    latestReferenceHigh: 1,
    referenceHigh: 1,
  })
  expect(custom).toMatchObject({ latestNormalizedValue: 0.5, referenceLow: 0, referenceHigh: 3 })
})

test('the range of a series is never one of another unit', () => {
  const [series] = bring([numeric('a', 'mg/L', ['5 mg/L', '40 nmol/L'])])
  expect(series).toMatchObject({ latestUnit: 'nmol/L', latestReferenceHigh: 80, referenceHigh: 10 })
})

test('a trend without numbers in units stays the same', () => {
  const series = [numeric('a', 'g', ['3']), seriesWith({ valueKind: 'text' })]
  expect(bring(series)).toBe(series)
})

test('reviewed conversions chain by the shortest way, and never with built-in ones', () => {
  const known = [rule('a', 'b', 2), rule('b', 'c', 3), rule('c', 'd', 5), rule('b', 'd', 7)]
  const wayTo = (unit: string) =>
    reviewedUnitConversionPath('a', unit, known)?.map(({ multiplier }) => multiplier) ?? null
  expect(['A ', 'c', 'd', 'e'].map(wayTo)).toEqual([[], [2, 3], [2, 7], null])
  expect(reviewedUnitConversionPath('mg', 'mmol', [rule('g', 'mmol', 5)])).toBeNull()
})

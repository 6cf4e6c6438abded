/*
 * Builds series by hand and checks the model made from them: which days form the axis, what cells
 * say and what goes into the history. A second test narrows series to a period. The helpers fill
 * in the fields that a case doesn't care about, and a point's time also serves as its id, so the
 * expected ids read as dates.
 */
import { expect, test } from 'vitest'
import { buildConceptTimelineModel, filterConceptSeriesByPeriod } from '@/trends/concept-timeline'
import type { TrendPoint, TrendSeries } from '@/trends/trend-records'

const point = (observedAt: string, fields: Partial<TrendPoint> = {}) =>
  ({
    id: observedAt,
    observedAt,
    sourceKind: 'report',
    chartable: true,
    resultRaw: null,
    normalizedValue: null,
    sourceNormalizedValue: null,
    resultNumeric: null,
    normalizedUnit: null,
    sourceNormalizedUnit: null,
    unitRaw: null,
    ...fields,
  }) as TrendPoint

const series = (valueKind: TrendSeries['valueKind'], ...points: TrendPoint[]) => ({
  metricId: valueKind,
  displayName: valueKind,
  valueKind,
  standardUnitRaw: null,
  points,
})

test('series of numbers and grades share the days, and words are only listed', () => {
  // Midnight by the local clock, which in UTC may still be 14 March. It has to share the 15th with
  // the report's result to give the count of two below.
  const typedIn = new Date(2026, 2, 15).toISOString()
  const model = buildConceptTimelineModel([
    series(
      'numeric',
      point('2026-03-15', { normalizedValue: 12.34567, normalizedUnit: 'mg' }),
      point(typedIn, { sourceKind: 'manual_self', normalizedValue: 3 }),
      point('2026-03-01', {
        chartable: false,
        resultRaw: '<5',
        unitRaw: 'g',
        sourceNormalizedUnit: 'mg',
      }),
      point('', { normalizedValue: 1 }),
    ),
    series(
      'ordinal',
      point('2026-03-15', { resultRaw: '阳性' }),
      point('2026-02-01', { resultRaw: '±' }),
    ),
    series('text', point('2026-04-01', { resultRaw: '黄色' })),
  ])
  // The text result of 1 April adds no day to the axis, yet it leads the history.
  expect(model.dateKeys).toEqual(['2026-02-01', '2026-03-01', '2026-03-15'])
  expect(model).toMatchObject({ textSeriesCount: 1, showsSharedTimeline: true })
  const [numbers, grades] = model.lanes
  expect(numbers?.cellsByDate.get('2026-03-01')?.displayValue).toBe('<5 g')
  expect(numbers?.cellsByDate.get('2026-03-15')?.groupedCount).toBe(2)
  expect(grades?.qualitativeScale).toEqual([0, 1, 2])
  expect(model.history).toHaveLength(6)
  expect(model.history[0]).toMatchObject({ displayValue: '黄色', id: 'text:2026-04-01' })
  expect(model.history.map(({ displayValue }) => displayValue)).toContain('12.3457 mg')
})

test('a period is counted in calendar months and keeps series without results', () => {
  const all = [
    series('numeric', point('2026-02-27'), point('2026-03-04'), point('soon')),
    series('text'),
  ]
  // Six months back from 31 August would be 31 February, which doesn't exist. 27 February falls
  // outside and 4 March inside, and "soon" is dropped because it is no date.
  const now = new Date(2026, 7, 31, 12)
  const recent = filterConceptSeriesByPeriod(all, 6, now)
  expect(recent.map(({ points }) => points.map(({ id }) => id))).toEqual([['2026-03-04'], []])
  expect(filterConceptSeriesByPeriod(all, null, now)).toBe(all)
})

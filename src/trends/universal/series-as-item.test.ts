import { expect, it } from 'vitest'
import { pointWith, seriesWith } from '@/trends/trend-series.fixture'
import { universalToMetricItem } from '@/trends/universal/series-as-item'

const IN_REPORT = { unitRaw: 'mg/dL', sourceNormalizedUnit: 'mg/dL', sourceReferenceHigh: 5 }
const ON_TREND = { normalizedUnit: 'g/L', referenceLow: 0.01, referenceHigh: 0.05 }

it('takes a value in the unit of the trend, and a limit as the report had it', () => {
  const points = [
    pointWith({ ...IN_REPORT, ...ON_TREND, normalizedValue: 0.03, chartable: true }),
    pointWith({ ...IN_REPORT, ...ON_TREND, resultRaw: '<3', chartable: false }),
  ]
  const item = universalToMetricItem(seriesWith({ points }), null)!
  expect(item.observations).toMatchObject([
    { normalizedUnit: 'g/L', normalizedReferenceHigh: 0.05 },
    { normalizedUnit: 'mg/dL', normalizedReferenceHigh: 5, rawValue: '<3' },
  ])
  expect(item.indicator.canonicalUnit).toBe('mg/dL')
})

it.each([
  ['the range that the person set', { isCustom: true, referenceLow: 2 }, [2, null]],
  ['the newest range of the reports', { isCustom: false, referenceLow: 2 }, [0.01, 0.05]],
  ['theirs also for a metric of the person without one', { isCustom: true }, [0.01, 0.05]],
])('draws %s', (_, series, range) => {
  const points = [pointWith(ON_TREND), pointWith({})]
  const item = universalToMetricItem(seriesWith({ ...series, points }), null)!
  expect([item.chartReferenceLow, item.chartReferenceHigh]).toEqual(range)
})

it('has no chart for words, nor for a series without results', () => {
  expect(
    universalToMetricItem(seriesWith({ valueKind: 'text', points: [pointWith({})] }), null),
  ).toBe(null)
  expect(universalToMetricItem(seriesWith({ points: [] }), null)).toBe(null)
})

import { expect, test } from 'vitest'
import { buildConceptTimelineModel } from '@/trends/concept-timeline'
import { buildPoints } from '@/trends/line-chart/chart-points'
import { layOutLine } from '@/trends/tracks/line-layout'
import { describeOverview } from '@/trends/tracks/overview-model'
import { trendTimeDomain } from '@/trends/tracks/time-scale'
import type { TrendSeries } from '@/trends/trend-records'
import { pointWith, seriesWith } from '@/trends/trend-series.fixture'
import { buildTrendTracks } from '@/trends/trend-tracks'

const DAY_MS = 24 * 60 * 60 * 1000
const points = Array.from({ length: 2000 }, (_, index) => {
  const value = 5 + (index % 70) / 10
  return pointWith({
    id: `result-${index}`,
    observedAt: new Date(Date.UTC(2016, 0, 1) + index * 2 * DAY_MS).toISOString().slice(0, 10),
    reportId: `report-${index}`,
    hospitalName: '市第一人民医院',
    rawName: '白细胞计数',
    resultRaw: `${value}`,
    resultNumeric: value,
    unitRaw: '10^9/L',
    normalizedValue: value,
    normalizedUnit: '10^9/L',
    sourceNormalizedValue: value,
    sourceNormalizedUnit: '10^9/L',
    chartable: true,
    referenceRangeRaw: '3.5-9.5',
    referenceLow: 3.5,
    referenceHigh: 9.5,
  })
})

test('all that is worked out for a trend of 2,000 values costs a few times reading them', async ({
  bench,
}) => {
  const series = [seriesWith({ points, standardUnitRaw: '10^9/L' })]
  const json = JSON.stringify(series)
  const observations = points.map((point) => ({ ...point, rawValue: point.resultRaw }))
  const result = await bench.compare(
    bench('models', () => {
      const { tracks, primaryResultType } = buildTrendTracks(series)
      describeOverview(tracks, primaryResultType, 'stacked', { unitTrack: null, resultType: null })
      for (const track of tracks)
        layOutLine(track, trendTimeDomain(track.points), { width: 320, height: 126 })
      buildConceptTimelineModel(series)
    }),
    bench('line chart', () => {
      buildPoints(observations, 320, 150, 3.5, 9.5)
    }),
    bench('parse', () => {
      JSON.parse(json) as TrendSeries[]
    }),
    { time: 500 },
  )
  const ratio = (name: 'models' | 'line chart') =>
    result.get(name).latency.p50 / result.get('parse').latency.p50
  expect(ratio('models')).toBeLessThan(5)
  expect(ratio('line chart')).toBeLessThan(5)
})

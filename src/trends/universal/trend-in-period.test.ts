import { afterEach, expect, it } from 'vitest'
import { runClock, stopClock } from '@/platform/clock.node'
import { pointWith, seriesWith } from '@/trends/trend-series.fixture'
import { buildTrendTracks } from '@/trends/trend-tracks'
import type { UniversalTrend } from '@/trends/trends-api'
import { trendInPeriod } from '@/trends/universal/trend-in-period'

afterEach(runClock)

it('shows a trend as one of several kinds of results only while it has them', () => {
  stopClock('2026-03-10T12:00:00')
  const number = { normalizedValue: 5, normalizedUnit: 'g/L', chartable: true }
  const series = [
    seriesWith({
      metricId: 'numbers',
      points: [
        pointWith({ id: 'old', observedAt: '2020-01-05', ...number }),
        pointWith({ id: 'new', observedAt: '2026-01-05', ...number }),
      ],
    }),
    seriesWith({
      metricId: 'grades',
      valueKind: 'ordinal',
      points: [pointWith({ id: 'grade', observedAt: '2020-01-05', resultRaw: '+' })],
    }),
  ]
  const trend = { series, ...buildTrendTracks(series) } as unknown as UniversalTrend

  expect(trendInPeriod(trend, null)).toMatchObject({ isMultiResult: true, tracks: trend.tracks })
  const lastYear = trendInPeriod(trend, 12)
  expect(lastYear.isMultiResult).toBe(false)
  expect(lastYear.tracks).toMatchObject([
    { count: 1, latestAt: '2026-01-05', points: [{ id: 'new' }], methodSegments: [{}] },
  ])
  expect(lastYear.series.map(({ points }) => points.length)).toEqual([1, 0])
})

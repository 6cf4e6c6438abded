import { filterByPeriod } from '@/results/periods'
import { filterConceptSeriesByPeriod } from '@/trends/concept-timeline'
import type { TrendTrack } from '@/trends/trend-records'
import type { UniversalTrend } from '@/trends/trends-api'

export type UniversalSeries = UniversalTrend['series'][number]

/** What a trend's screen shows of the last months, or of all time. */
export function trendInPeriod({ series, tracks }: UniversalTrend, months: number | null) {
  const shownTracks = tracks.flatMap((track) => trackInPeriod(track, months))
  return {
    series: filterConceptSeriesByPeriod(series, months),
    tracks: shownTracks,
    /** Whether its results need more than a line for each series. */
    isMultiResult:
      shownTracks.length > 1 ||
      shownTracks.some(({ resultType }) => resultType === 'titer' || resultType === 'qual'),
  }
}

function trackInPeriod(track: TrendTrack, months: number | null): TrendTrack[] {
  const points = filterByPeriod(track.points, months)
  const latest = points.at(-1)
  if (!latest) return []
  const methodSegments = track.methodSegments
    .map((segment) => ({ ...segment, points: filterByPeriod(segment.points, months) }))
    .filter((segment) => segment.points.length > 0)
  return [{ ...track, points, count: points.length, latestAt: latest.observedAt, methodSegments }]
}

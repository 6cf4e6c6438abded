import { compareTexts } from '@/indicators/collation'
import { comparableUnit } from '@/indicators/same-unit'
import { parseTiterResult } from '@/indicators/titers'
import { normalizeUserMetricText } from '@/indicators/user-metric-text'
import { findRows } from '@/store/row-look-up'
import type {
  TrendPoint,
  TrendResultType,
  TrendSeries,
  TrendTrack,
  TrendUnitStatus,
} from '@/trends/trend-records'
import { compareTrendResultTypes, parseTrendQualitative } from '@/trends/trend-results'
import { oldestFirst } from '@/trends/trend-series'

export type TrackSeries = Pick<
  TrendSeries,
  'metricId' | 'valueKind' | 'statusScale' | 'standardUnitRaw' | 'points'
>

/** What tells a track from the others. */
type TrackIdentity = Pick<TrendTrack, 'trackKey' | 'resultType' | 'unitLabel' | 'unitStatus'>

const UNIT_STATUS_ORDER: readonly (TrendUnitStatus | null)[] = [
  'comparable',
  'separate',
  'missing',
  'unconfirmed',
]

/** Parts the values of a trend by how they are drawn, and tells the type of the largest part. */
export function buildTrendTracks(
  series: readonly TrackSeries[],
  titerLadder: readonly number[] = [],
): { tracks: TrendTrack[]; primaryResultType: TrendResultType } {
  const placed = series.flatMap((one) => {
    const resultType = resultTypeForSeries(one)
    return one.points.map((point) => ({
      ...identifyTrack(resultType, point, one.standardUnitRaw),
      point,
      metricId: one.metricId,
    }))
  })
  const tracks = [...new Set(placed.map(({ lane }) => lane))]
    .map((lane) => {
      const members = findRows(placed, 'lane', lane)
      const { trackKey, resultType, unitLabel, unitStatus } = members[0]!
      const points = oldestFirst(members.map(({ point }) => point))
      return {
        trackKey,
        resultType,
        unitLabel,
        unitStatus,
        count: points.length,
        latestAt: points.at(-1)!.observedAt,
        seriesMetricIds: [...new Set(members.map(({ metricId }) => metricId))],
        points,
        methodSegments: splitByMethod(points),
        titerLadder: resultType === 'titer' ? deriveTiterLadder(points, titerLadder) : [],
        qualitativeScale: resultType === 'qual' ? deriveQualitativeScale(points) : [],
      }
    })
    .sort(
      (a, b) =>
        compareTrendResultTypes(a.resultType, b.resultType) ||
        UNIT_STATUS_ORDER.indexOf(a.unitStatus) - UNIT_STATUS_ORDER.indexOf(b.unitStatus) ||
        compareSizes(a, b),
    )
  const [largest] = [...tracks].sort(compareSizes)
  return { tracks, primaryResultType: largest?.resultType ?? 'history' }
}

/** The larger track comes first, then the one with the newer value. */
function compareSizes(a: TrendTrack, b: TrendTrack) {
  return b.count - a.count || compareTexts(b.latestAt ?? '', a.latestAt ?? '')
}

export function resultTypeForSeries(series: TrackSeries): TrendResultType {
  const { valueKind, statusScale, points } = series
  if (valueKind === 'numeric') return 'quant'
  const hasTiters = () => points.some((point) => readTiter(point))
  if (statusScale === 'titer' || (valueKind === 'categorical' && hasTiters())) return 'titer'
  return valueKind === 'ordinal' || statusScale === 'qualitative_6' ? 'qual' : 'history'
}

/** Numbers are drawn together only when they stand in one unit, however each of them writes it. */
function identifyTrack(
  resultType: TrendResultType,
  point: TrendPoint,
  standardUnit: string | null,
): TrackIdentity & { lane: string } {
  if (resultType !== 'quant') {
    const trackKey = resultType
    return { lane: trackKey, trackKey, resultType, unitLabel: null, unitStatus: null }
  }
  const { unitStatus } = point
  const unitLabel = findUnitLabel(point, standardUnit)
  const trackKey = `quant:${unitStatus}:${normalizeUserMetricText(unitLabel) || 'none'}`
  const lane = `quant:${unitStatus}:${comparableUnit(unitLabel)}`
  return { lane, trackKey, resultType, unitLabel, unitStatus }
}

function findUnitLabel({ unitStatus, ...point }: TrendPoint, standardUnit: string | null) {
  if (unitStatus === 'missing') return null
  return point.normalizedUnit ?? point.unitRaw ?? (unitStatus === 'separate' ? null : standardUnit)
}

function splitByMethod(points: readonly TrendPoint[]) {
  const segments: { methodRaw: string | null; points: TrendPoint[] }[] = []
  for (const point of points) {
    const methodRaw = point.methodRaw?.trim() || null
    const last = segments.at(-1)
    if (last?.methodRaw === methodRaw) last.points.push(point)
    else segments.push({ methodRaw, points: [point] })
  }
  return segments
}

/** The dilutions to draw titers on: those of the given ladder, or else of the titers themselves. */
export function deriveTiterLadder(
  points: readonly Pick<TrendPoint, 'resultRaw' | 'categoryValue'>[],
  ladder: readonly number[] = [],
): number[] {
  const given = ladder.filter((denominator) => Number.isSafeInteger(denominator) && denominator > 0)
  const found = points.flatMap((point) => readTiter(point)?.denominator ?? [])
  return [...new Set(given.length > 0 ? given : found)].sort((a, b) => a - b)
}

function readTiter({ resultRaw, categoryValue }: Pick<TrendPoint, 'resultRaw' | 'categoryValue'>) {
  return parseTiterResult(resultRaw ?? categoryValue)
}

/** The grades to draw results on: none between negative and positive unless a result has it. */
export function deriveQualitativeScale(
  points: readonly Pick<TrendPoint, 'resultRaw' | 'ordinalValue' | 'categoryValue'>[],
): number[] {
  const grades = points.flatMap(
    ({ resultRaw, ordinalValue, categoryValue }) =>
      parseTrendQualitative(resultRaw ?? ordinalValue ?? categoryValue)?.grade ?? [],
  )
  if (grades.length === 0) return []
  const highest = Math.max(...grades)
  const positive = Array.from({ length: Math.max(highest - 1, 0) }, (_, index) => index + 2)
  return [0, ...(grades.includes(1) ? [1] : []), ...positive]
}

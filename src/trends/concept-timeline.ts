/*
 * Turns a set of series into what a timeline draws: lanes with one cell a day, the days that these
 * lanes share, and a list of single results. Callers can narrow the points to a period first and
 * then build the model. The builder sorts the points of a series by time once, and both the cells
 * and the history rely on that order. Series of words get no lane and appear only in the history.
 * Cells and history take their text from the same function, so they agree on a result.
 */
import type { ValueKind } from '@/indicators/value-kinds'
import { observationDisplayDateKey } from '@/results/observation-dates'
import { filterByPeriod } from '@/results/periods'
import { qualitativeDisplayValue, qualitativeScaleForRawValues } from '@/trends/qualitative-look'
import type { TrendPoint, TrendSeries } from '@/trends/trend-records'
import { shownUnit } from '@/trends/trend-series'

export type ConceptSeries = Pick<
  TrendSeries,
  'metricId' | 'displayName' | 'valueKind' | 'standardUnitRaw' | 'points'
>

/** What one series says on one day: the latest of its results, of which there may be several. */
export interface ConceptTimelineCell {
  dateKey: string
  point: TrendPoint
  displayValue: string
  groupedCount: number
}

export interface ConceptTimelineLane {
  metricId: string
  displayName: string
  valueKind: ValueKind
  /**
   * The unit of the series. The text of a cell carries the unit of its own result, which may
   * differ.
   */
  unitLabel: string | null
  /**
   * Empty unless the series is ordinal.
   */
  qualitativeScale: number[]
  cellsByDate: Map<string, ConceptTimelineCell>
}

export interface ConceptHistoryItem {
  id: string
  metricId: string
  seriesName: string
  valueKind: ValueKind
  qualitativeScale: number[]
  displayValue: string
  observedAt: string
  point: TrendPoint
}

export interface ConceptTimelineModel {
  /**
   * Oldest first, and only days on which some lane has a cell.
   */
  dateKeys: string[]
  lanes: ConceptTimelineLane[]
  /** Newest first. */
  history: ConceptHistoryItem[]
  /**
   * Counts text series without results too.
   */
  textSeriesCount: number
  /** Whether several series share the axis. */
  showsSharedTimeline: boolean
}

/** Series stay, also when nothing of them was observed within so many calendar months. */
export function filterConceptSeriesByPeriod<Series extends Pick<ConceptSeries, 'points'>>(
  series: readonly Series[],
  months: number | null | undefined,
  now?: Date,
): readonly Series[] {
  // Zero means no limit as well, and the caller gets its own array back rather than a copy.
  if (!months) return series
  return series.map((one) => ({ ...one, points: filterByPeriod(one.points, months, now) }))
}

export function buildConceptTimelineModel(series: readonly ConceptSeries[]): ConceptTimelineModel {
  const timed = series.map((one) => ({ ...one, points: sortByTime(one.points) }))
  const lanes = timed
    .filter(({ valueKind, points }) => valueKind !== 'text' && points.length > 0)
    .map(buildLane)
  // Keys such as 2026-02-01 sort by time as plain text.
  const dateKeys = [...new Set(lanes.flatMap(({ cellsByDate }) => [...cellsByDate.keys()]))].sort()
  // The reversal matters for equal times: the sort below is stable, so of two results of a series
  // at one moment, the one that holds the day's cell comes first.
  const history = timed.flatMap((one) => {
    const lane = lanes.find(({ metricId }) => metricId === one.metricId)
    // The latest of one day comes first.
    return [...one.points].reverse().map((point) => ({
      id: `${one.metricId}:${point.id}`,
      metricId: one.metricId,
      seriesName: one.displayName,
      valueKind: one.valueKind,
      qualitativeScale: lane?.qualitativeScale ?? [],
      displayValue: conceptPointDisplayValue(one, point),
      observedAt: point.observedAt,
      point,
    }))
  })
  return {
    dateKeys,
    lanes,
    history: history.sort((a, b) => timestamp(b.point)! - timestamp(a.point)!),
    textSeriesCount: series.filter(({ valueKind }) => valueKind === 'text').length,
    showsSharedTimeline: lanes.length > 1 && dateKeys.length > 0,
  }
}

function buildLane(series: ConceptSeries): ConceptTimelineLane {
  const { metricId, displayName, valueKind, standardUnitRaw, points } = series
  const cellsByDate = new Map<string, ConceptTimelineCell>()
  // Points must come oldest first: a later result replaces the cell of its day and carries the
  // count on, so two on one day leave the second with a count of 2.
  for (const point of points) {
    const dateKey = observationDisplayDateKey(point.observedAt, point.sourceKind)
    // Such a result has no cell but stays in the history.
    if (!dateKey) continue
    cellsByDate.set(dateKey, {
      dateKey,
      point,
      displayValue: conceptPointDisplayValue(series, point),
      groupedCount: (cellsByDate.get(dateKey)?.groupedCount ?? 0) + 1,
    })
  }
  const grades = points.map(({ resultRaw, ordinalValue }) => resultRaw ?? ordinalValue)
  return {
    metricId,
    displayName,
    valueKind,
    unitLabel: standardUnitRaw,
    qualitativeScale: valueKind === 'ordinal' ? qualitativeScaleForRawValues(grades) : [],
    cellsByDate,
  }
}

export function conceptPointDisplayValue(
  { valueKind }: Pick<ConceptSeries, 'valueKind'>,
  point: TrendPoint,
): string {
  const { resultRaw, ordinalValue, categoryValue } = point
  if (valueKind === 'ordinal') return qualitativeDisplayValue(resultRaw ?? ordinalValue)
  if (valueKind === 'categorical') return categoryValue ?? resultRaw ?? '—'
  if (valueKind === 'text') return resultRaw ?? '—'

  const { normalizedValue, sourceNormalizedValue, resultNumeric, sourceNormalizedUnit } = point
  // A result such as "<5" is shown as written, since a bare number would lose its sign.
  if (!point.chartable && resultRaw) return withUnit(resultRaw, shownUnit(point))
  const value = normalizedValue ?? sourceNormalizedValue ?? resultNumeric
  if (value === null) return resultRaw ?? '—'
  // The normalized unit goes only with the normalized value; a fallback value would be mislabelled
  // by it.
  const unit = normalizedValue === null ? sourceNormalizedUnit : point.normalizedUnit
  return withUnit(displayNumeric(value), unit ?? point.unitRaw)
}

const withUnit = (value: string, unit: string | null) => (unit ? `${value} ${unit}` : value)

/**
 * Six significant digits, so 12.34567 becomes 12.3457, and the outer Number drops padding zeros,
 * as in 0.500000. Whole numbers skip the rounding, which would turn 1234567 into 1234570.
 */
function displayNumeric(value: number) {
  return String(Number.isInteger(value) ? value : Number(value.toPrecision(6)))
}

function timestamp({ observedAt }: Pick<TrendPoint, 'observedAt'>): number | null {
  const time = Date.parse(observedAt)
  return Number.isNaN(time) ? null : time
}

/**
 * Filtering first makes the assertions below hold, and it yields a new array, so the caller's
 * points keep their order.
 */
function sortByTime(points: readonly TrendPoint[]) {
  return points
    .filter((point) => timestamp(point) !== null)
    .sort((a, b) => timestamp(a)! - timestamp(b)!)
}

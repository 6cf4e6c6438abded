import {
  findLocalBuiltInUnitConversion,
  type UnitConversionRule,
} from '@/indicators/built-in-unit-conversions'
import { compareTexts } from '@/indicators/collation'
import { comparableUnit } from '@/indicators/same-unit'
import type { ConversionPath, ConversionPaths } from '@/trends/conversion-paths'
import type { TrendPoint, TrendSeries } from '@/trends/trend-records'
import { convertShownValue, describeLatestPoint, latestRangeInUnit } from '@/trends/trend-series'

/** A unit that some of a trend's values stand in, however each of them writes it. */
interface UnitInUse {
  key: string
  /** As the series write it that have it for their own, or else the first value. */
  name: string
  isOfSeries: boolean
  pointCount: number
}

/** The unit that values are drawn in, and the way to it from their own. */
interface Lane {
  unit: string
  path: ConversionPath
}

/**
 * The unit of an enzyme is the international one, whether or not it is called so. Of hormones and antibodies that
 * doesn't hold.
 */
const ENZYME_UNIT: UnitConversionRule = {
  indicatorId: '',
  fromUnit: 'IU/L',
  toUnit: 'U/L',
  multiplier: 1,
  offset: 0,
  safeAutoConvert: true,
}

function isEnzyme({ displayName }: TrendSeries) {
  return /酶|ase\b/i.test(displayName) && !/抗|anti/i.test(displayName)
}

/**
 * Brings the numbers of a trend into as few units as can be, so that values of different laboratories are
 * drawn on one line.
 */
export function normalizeNumericLanesForDisplay(
  series: readonly TrendSeries[],
  conversions: readonly UnitConversionRule[],
  { indicatorDomains }: Pick<ConversionPaths, 'indicatorDomains'>,
): readonly TrendSeries[] {
  const numeric = series.filter(({ valueKind }) => valueKind === 'numeric')
  // What is reviewed for one indicator gives a wrong number for another.
  const reviewed = conversions.filter(
    ({ safeAutoConvert, indicatorId }) =>
      safeAutoConvert &&
      numeric.every(({ metricId }) => indicatorDomains(metricId).has(indicatorId)),
  )
  if (numeric.every(isEnzyme)) reviewed.push(ENZYME_UNIT)
  const lanes = chooseLanes(findUnitsInUse(numeric), reviewed)
  if (lanes.size === 0) return series
  return series.map((one) =>
    one.valueKind === 'numeric'
      ? refreshSeriesAfterLaneNormalization(
          one,
          one.points.map((point) => moveToLane(point, lanes.get(unitKeyOf(point)))),
        )
      : one,
  )
}

function findUnitsInUse(series: readonly TrendSeries[]): UnitInUse[] {
  const units = new Map<string, UnitInUse>()
  for (const point of series.flatMap(({ points }) => points)) {
    const key = unitKeyOf(point)
    if (!key) continue
    const known = units.get(key)
    if (known) {
      known.pointCount += 1
      continue
    }
    const ofSeries = series.find(({ standardUnitRaw }) => comparableUnit(standardUnitRaw) === key)
    units.set(key, {
      key,
      name: ofSeries?.standardUnitRaw?.trim() ?? unitOf(point),
      isOfSeries: Boolean(ofSeries),
      pointCount: 1,
    })
  }
  return [...units.values()]
}

/** By the key of each unit in use, the lane that its values are drawn on. */
function chooseLanes(units: readonly UnitInUse[], reviewed: readonly UnitConversionRule[]) {
  const lanes = new Map<string | null, Lane>()
  let waiting = units
  while (waiting.length > 0) {
    const largest = findLargestLane(waiting, reviewed)
    for (const { key, path } of largest.members) lanes.set(key, { unit: largest.unit, path })
    waiting = waiting.filter(({ key }) => !lanes.has(key))
  }
  return lanes
}

/** Units that a series has for its own come before those that only values have. */
function findLargestLane(units: readonly UnitInUse[], reviewed: readonly UnitConversionRule[]) {
  const candidates = units.map((target) => {
    const members = units.flatMap((unit) => {
      const path = reviewedUnitConversionPath(unit.name, target.name, reviewed)
      return path ? [{ ...unit, path }] : []
    })
    const pointCount = members.reduce((sum, member) => sum + member.pointCount, 0)
    return {
      key: target.key,
      unit: target.name,
      isOfSeries: target.isOfSeries,
      members,
      pointCount,
    }
  })
  return candidates.sort(
    (a, b) =>
      Number(b.isOfSeries) - Number(a.isOfSeries) ||
      b.pointCount - a.pointCount ||
      compareTexts(a.key, b.key),
  )[0]!
}

/**
 * The shortest way between two units, or null when none is known. A built-in conversion is never one step
 * among reviewed ones.
 */
export function reviewedUnitConversionPath(
  fromUnit: string,
  toUnit: string,
  reviewed: readonly UnitConversionRule[],
): ConversionPath | null {
  const start = comparableUnit(fromUnit)
  const target = comparableUnit(toUnit)
  if (start === target) return []
  const builtIn = findLocalBuiltInUnitConversion(fromUnit, toUnit)
  if (builtIn) return [builtIn]

  const seen = new Set([start])
  const reached: { unit: string | null; path: ConversionPath }[] = [{ unit: start, path: [] }]
  // Grows while it is gone through, so that shorter ways are tried first.
  for (const { unit, path } of reached) {
    for (const rule of reviewed) {
      const next = comparableUnit(rule.toUnit)
      if (comparableUnit(rule.fromUnit) !== unit || seen.has(next)) continue
      if (next === target) return [...path, rule]
      seen.add(next)
      reached.push({ unit: next, path: [...path, rule] })
    }
  }
  return null
}

function moveToLane(point: TrendPoint, lane: Lane | undefined): TrendPoint {
  return lane ? convertShownValue(point, lane.unit, lane.path) : point
}

/** What a series tells of its values, once they stand in another unit. */
export function refreshSeriesAfterLaneNormalization(
  series: TrendSeries,
  points: readonly TrendPoint[],
): TrendSeries {
  const range = series.isCustom
    ? { low: series.referenceLow, high: series.referenceHigh }
    : latestRangeInUnit(points, series.standardUnitRaw)
  return {
    ...series,
    points,
    referenceLow: range.low,
    referenceHigh: range.high,
    ...describeLatestPoint(points.at(-1), series.standardUnitRaw),
  }
}

/** Null when the value has no unit that could be compared. */
function unitKeyOf(point: TrendPoint) {
  const hasUnit = point.unitStatus !== 'missing' && point.unitStatus !== 'unconfirmed'
  return hasUnit ? comparableUnit(unitOf(point)) : null
}

function unitOf({ normalizedUnit, unitRaw }: TrendPoint) {
  return normalizedUnit?.trim() || unitRaw?.trim() || ''
}

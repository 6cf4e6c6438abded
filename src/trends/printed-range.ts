import { parseReferenceRange, type ReferenceRangeBounds } from '@/indicators/reference-ranges'
import { areUnitsApart, isSameUnit } from '@/indicators/same-unit'
import type { TrendPoint } from '@/trends/trend-records'

interface TypedValue {
  unit: string | null
  /** Null for what was measured at home. */
  hospitalName: string | null
  /** What a stored value was judged by. */
  storedRange: ReferenceRangeBounds | null
}

/** A range in the typed unit, and the result of a report that it was printed for. */
interface PrintedRange {
  range: ReferenceRangeBounds
  point: TrendPoint
}

/**
 * The range that reports print for results in the typed unit: the newest one of the hospital or, without any, the
 * newest of all. A stored range stays if it is one of them; else it was converted from that of another laboratory.
 */
export function findPrintedRange(
  points: readonly TrendPoint[],
  { unit, hospitalName, storedRange }: TypedValue,
): PrintedRange | undefined {
  const printed = points.flatMap((point) => {
    const range = point.sourceKind === 'report' && rangeInUnit(point, unit)
    return range && (range.low ?? range.high) !== null ? { range, point } : []
  })
  const stored = printed.find(
    ({ range }) => range.low === storedRange?.low && range.high === storedRange.high,
  )
  const ofHospital = printed.findLast(({ point }) => point.hospitalName?.trim() === hospitalName)
  return stored ?? ofHospital ?? printed.at(-1)
}

/**
 * Earlier versions judged some typed-in values by the converted range of another laboratory, though reports print one
 * in the typed unit. Any other range stays, for the report that it comes from may be gone. The values are those of one
 * line, oldest first.
 */
export function judgeTypedValues(points: readonly TrendPoint[]): readonly TrendPoint[] {
  const ofReports = points.filter(
    ({ sourceKind, unitStatus }) => sourceKind === 'report' && unitStatus === 'comparable',
  )
  // Who types in a value each day has thousands, while reports print few different ranges.
  const ofEachRange = new Map(
    ofReports.map((one) => [[one.referenceLow, one.referenceHigh, one.unitRaw].join(' '), one]),
  )
  const ranges = [...ofEachRange.values()]
  return points.map((point) => {
    if (point.sourceKind === 'report' || !ranges.some((one) => isConvertedRange(point, one)))
      return point
    const { sourceReferenceLow: low, sourceReferenceHigh: high, hospitalName } = point
    const storedRange = { low, high }
    const printed = findPrintedRange(ofReports, { unit: point.unitRaw, hospitalName, storedRange })
    if (!printed) return point
    return {
      ...point,
      referenceLow: printed.point.referenceLow,
      referenceHigh: printed.point.referenceHigh,
      sourceReferenceLow: printed.range.low,
      sourceReferenceHigh: printed.range.high,
    }
  })
}

/** Whether a typed-in value has the range that a report prints in another unit. */
function isConvertedRange(typed: TrendPoint, ofReport: TrendPoint) {
  return (
    (typed.referenceLow ?? typed.referenceHigh) !== null &&
    isSameBound(typed.referenceLow, ofReport.referenceLow) &&
    isSameBound(typed.referenceHigh, ofReport.referenceHigh) &&
    areUnitsApart(typed.unitRaw, ofReport.unitRaw)
  )
}

/** But for the noise that conversions leave. */
function isSameBound(one: number | null, other: number | null) {
  if (one === null || other === null) return one === other
  return Math.abs(one - other) <= 1e-9 * Math.abs(one)
}

/** What is stored may stand in another unit than the report. */
function rangeInUnit(point: TrendPoint, unit: string | null): ReferenceRangeBounds | null {
  const { unitRaw, sourceNormalizedUnit, referenceRangeRaw } = point
  if (!isSameUnit(unitRaw || sourceNormalizedUnit, unit)) return null
  return areUnitsApart(sourceNormalizedUnit, unit)
    ? parseReferenceRange(referenceRangeRaw)
    : { low: point.sourceReferenceLow, high: point.sourceReferenceHigh }
}

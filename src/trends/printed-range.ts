import { parseReferenceRange, type ReferenceRangeBounds } from '@/indicators/reference-ranges'
import { isSameUnit } from '@/indicators/same-unit'
import type { TrendPoint } from '@/trends/trend-records'

interface TypedValue {
  unit: string | null
  /** Null for what was measured at home. */
  hospitalName: string | null
  /** What a stored value was judged by. */
  storedRange: ReferenceRangeBounds | null
}

/**
 * The range that reports print for results in the typed unit: the newest one of the hospital or, without any, the
 * newest of all. A stored range stays if it is one of them; else it was converted from that of another laboratory.
 */
export function findPrintedRange(
  points: readonly TrendPoint[],
  { unit, hospitalName, storedRange }: TypedValue,
): ReferenceRangeBounds | null {
  const printed = points.flatMap((point) => {
    const range = point.sourceKind === 'report' && rangeInUnit(point, unit)
    const isKnown = range && (range.low ?? range.high) !== null
    return isKnown ? { range, hospital: point.hospitalName?.trim() } : []
  })
  const stored = printed.find(
    ({ range }) => range.low === storedRange?.low && range.high === storedRange.high,
  )
  const ofHospital = printed.findLast(({ hospital }) => hospital === hospitalName)
  return (stored ?? ofHospital ?? printed.at(-1))?.range ?? null
}

/** What is stored may stand in another unit than the report. */
function rangeInUnit(point: TrendPoint, unit: string | null): ReferenceRangeBounds | null {
  if (isSameUnit(point.sourceNormalizedUnit || point.unitRaw, unit))
    return { low: point.sourceReferenceLow, high: point.sourceReferenceHigh }
  return isSameUnit(point.unitRaw, unit) ? parseReferenceRange(point.referenceRangeRaw) : null
}

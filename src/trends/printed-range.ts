import { parseReferenceRange, type ReferenceRangeBounds } from '@/indicators/reference-ranges'
import { areUnitsApart, isSameUnit } from '@/indicators/same-unit'
import type { TrendPoint } from '@/trends/trend-records'

/**
 * The range that reports print for results in the typed unit: the newest one of the hospital or, without any, the
 * newest of all. What was measured at home has no hospital.
 */
export function findPrintedRange(
  points: readonly TrendPoint[],
  unit: string,
  hospitalName: string | null,
): ReferenceRangeBounds | undefined {
  const printed = points.flatMap((point) => {
    const range = point.sourceKind === 'report' && rangeInUnit(point, unit)
    return range && (range.low ?? range.high) !== null ? { range, point } : []
  })
  const ofHospital = printed.findLast(({ point }) => point.hospitalName?.trim() === hospitalName)
  return (ofHospital ?? printed.at(-1))?.range
}

/** What is stored may stand in another unit than the report. */
function rangeInUnit(point: TrendPoint, unit: string): ReferenceRangeBounds | null {
  const { unitRaw, sourceNormalizedUnit, referenceRangeRaw } = point
  if (!isSameUnit(unitRaw || sourceNormalizedUnit, unit)) return null
  return areUnitsApart(sourceNormalizedUnit, unit)
    ? parseReferenceRange(referenceRangeRaw)
    : { low: point.sourceReferenceLow, high: point.sourceReferenceHigh }
}

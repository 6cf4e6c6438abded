import { formatValue } from '@/indicators/number-text'
import { formatUnit } from '@/indicators/unit-text'
import type { ChartObservation } from '@/trends/chart-observation'
import { shownUnit } from '@/trends/trend-series'

/** A result as it stands on a card: the number with the digits that matter, or what was printed. */
export function shownResult(
  observation: Pick<
    ChartObservation,
    | 'chartable'
    | 'normalizedValue'
    | 'normalizedUnit'
    | 'normalizedReferenceLow'
    | 'normalizedReferenceHigh'
    | 'rawValue'
    | 'rawUnit'
  >,
) {
  const { normalizedValue = null, rawUnit = null } = observation
  const printed = observation.rawValue?.trim() || null
  // The number of a limit such as "<0.3" is not its result.
  const isNumber = normalizedValue !== null && (observation.chartable !== false || !printed)
  const range = {
    low: observation.normalizedReferenceLow ?? null,
    high: observation.normalizedReferenceHigh ?? null,
  }
  const unit = shownUnit({
    chartable: isNumber,
    normalizedUnit: observation.normalizedUnit ?? null,
    sourceNormalizedUnit: observation.normalizedUnit ?? null,
    unitRaw: rawUnit,
  })
  return {
    value: isNumber ? formatValue(normalizedValue, range) : (printed ?? '—'),
    unit: formatUnit(unit),
  }
}

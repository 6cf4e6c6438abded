import { formatValue } from '@/indicators/number-text'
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

const UNIT_SPELLINGS: readonly (readonly [RegExp, string])[] = [
  [/×?10\^9\/L/g, '×10⁹/L'],
  [/×?10\^12\/L/g, '×10¹²/L'],
  [/umol\/L/gi, 'µmol/L'],
  [/ml\/min\*1\.73m²/gi, 'mL/min/1.73m²'],
]

/** A unit as it is written by hand rather than by a laboratory's printer. */
export function formatUnit(unit: string | null | undefined) {
  return UNIT_SPELLINGS.reduce(
    (text, [printed, written]) => text.replace(printed, written),
    unit ?? '',
  )
}

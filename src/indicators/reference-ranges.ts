import { findLocalBuiltInUnitConversion } from '@/indicators/built-in-unit-conversions'
import { PRINTED_NUMBER, readPrintedNumber } from '@/indicators/printed-numbers'
import { isSameUnit } from '@/indicators/same-unit'

/** Both in one unit. A range with only one of them is a limit; with neither there is no reference. */
export interface ReferenceRangeBounds {
  low: number | null
  high: number | null
}

export type LabPointStatus = 'high' | 'low' | 'normal' | 'unknown'

// The patterns read texts after NFKC, which makes full-width digits and signs plain ones.

const AT_MOST = String.raw`(?:[<≤≦]\s*=?|小于(?:或?等于)?|低于|不[大高]于|不超过)`
const AT_LEAST = String.raw`(?:[>≥≧]\s*=?|大于(?:或?等于)?|高于|不[小低]于)`
// A doubled sign parts two numbers once: "0.0--15.0" ends at 15, not at -15. The last form is "3.5≤X≤5.5".
const SEPARATOR = String.raw`(?:(?<dash>[-−‐‒–—~〜∼])\k<dash>?|至|到|${AT_MOST}\s*[a-z]\s*(?=[<≤≦]))`
const UNIT = String.raw`(?:\s*[a-zμ%‰/][\wμ%/·*^]{0,15})?`

const RANGE = new RegExp(
  [
    String.raw`(?:${AT_LEAST}\s*)?(?<low>${PRINTED_NUMBER})${UNIT}\s*${SEPARATOR}\s*${AT_MOST}?\s*(?<high>${PRINTED_NUMBER})`,
    String.raw`${AT_LEAST}\s*(?<from>${PRINTED_NUMBER})${UNIT}[\s,;且和]*${AT_MOST}\s*(?<to>${PRINTED_NUMBER})`,
    String.raw`${AT_MOST}\s*(?<most>${PRINTED_NUMBER})`,
    String.raw`${AT_LEAST}\s*(?<least>${PRINTED_NUMBER})`,
  ].join('|'),
  'i',
)

/**
 * What stands behind a number and leaves it as it is: the power in "×10^9/L", which belongs to the unit and
 * which NFKC has made "×109/L" where it was raised, and the second part of a ratio such as 2.5:1.
 */
const WITHOUT_EFFECT =
  /(?:[×x*]\s*10\s*[\^*e]?|10\s*[\^*e])\s*\d+(?=\s*\/)|(?<=\d)\s*[:∶]\s*1(?![\d.])/gi

/** Titers such as 1:80, and numbers such as 2×10^5, can't be compared with a plain value. */
const NOT_PLAIN = /(?<![a-z\d.])\d+\s*[:∶]\s*\d|\d\s*[×x*]\s*10/i

/** Reads a printed range; each bound is multiplied by the scale. */
export function parseReferenceRange(
  text: string | null | undefined,
  scale = 1,
): ReferenceRangeBounds {
  return mapBounds(readRange(text?.normalize('NFKC') ?? ''), (bound) => bound * scale)
}

function readRange(text: string): ReferenceRangeBounds {
  if (!/\d/.test(text)) return { low: null, high: null }
  const plain = text.replace(WITHOUT_EFFECT, '')
  const range = NOT_PLAIN.test(plain) ? null : findOnlyRange(plain)
  if (!range?.groups) return { low: null, high: null }

  const { low, from, least, high, to, most } = range.groups
  const bounds = { low: readBound(low ?? from ?? least), high: readBound(high ?? to ?? most) }
  const isReversed = bounds.low !== null && bounds.high !== null && bounds.low > bounds.high
  return isReversed ? { low: null, high: null } : bounds
}

function readBound(number: string | undefined) {
  return number === undefined ? null : readPrintedNumber(number)
}

/**
 * Of several ranges, as for men and women, none may be taken for the person's own. Where a test prints one
 * for each outcome, the negative one is the reference.
 */
function findOnlyRange(text: string): RegExpExecArray | null {
  const range = RANGE.exec(text)
  if (!range || !RANGE.test(text.slice(range.index + range[0].length))) return range
  const outcomes = text.split(/[;、\n]|(?<!\d),|,(?!\d)/)
  const negative = outcomes.filter((outcome) => /阴性|negative/i.test(outcome))
  return outcomes.length > 1 && negative[0] && negative.length === 1
    ? findOnlyRange(negative[0])
    : null
}

function mapBounds(
  { low, high }: ReferenceRangeBounds,
  change: (bound: number) => number,
): ReferenceRangeBounds {
  return { low: low === null ? null : change(low), high: high === null ? null : change(high) }
}

/** Reads the printed range, which is in the raw unit, in the unit of the normalised value. */
export function deriveNormalizedReferenceRange(value: {
  rawReferenceRange: string | null
  rawValue: number | null
  normalizedValue: number | null
  rawUnit: string | null
  normalizedUnit: string | null
}): ReferenceRangeBounds {
  const { rawValue, normalizedValue, rawUnit, normalizedUnit } = value
  const range = parseReferenceRange(value.rawReferenceRange)
  if (range.low === null && range.high === null) return range
  if (isSameUnit(rawUnit, normalizedUnit)) return range

  // A zero on either side tells nothing of the factor between the units.
  if (rawValue !== null && normalizedValue !== null && rawValue * normalizedValue > 0) {
    // In this order a bound equal to the raw value becomes exactly the normalised value.
    return mapBounds(range, (bound) => (bound / rawValue) * normalizedValue)
  }
  const conversion = findLocalBuiltInUnitConversion(rawUnit, normalizedUnit)
  if (!conversion) return { low: null, high: null }
  return mapBounds(range, (bound) => bound * conversion.multiplier + conversion.offset)
}

interface PointWithReference {
  referenceLow?: number | null
  referenceHigh?: number | null
}

/** The range of the newest point that has one; the points stand oldest first. */
export function latestAvailableReference(
  points: readonly PointWithReference[],
): ReferenceRangeBounds {
  const latest = points.findLast((point) => (point.referenceLow ?? point.referenceHigh) != null)
  return { low: latest?.referenceLow ?? null, high: latest?.referenceHigh ?? null }
}

/** Known bounds decide, whatever the report flagged; a value on its bound is normal. */
export function resolveLabPointStatus({
  value,
  referenceLow,
  referenceHigh,
  flagRaw,
}: PointWithReference & { value: number; flagRaw?: string | null }): LabPointStatus {
  if (referenceHigh != null && value > referenceHigh) return 'high'
  if (referenceLow != null && value < referenceLow) return 'low'
  if ((referenceLow ?? referenceHigh) != null) return 'normal'
  return readLabFlag(flagRaw)
}

export function readLabFlag(flagRaw: string | null | undefined): LabPointStatus {
  switch (flagRaw?.trim().toUpperCase()) {
    case 'H':
      return 'high'
    case 'L':
      return 'low'
    case 'N':
    case 'NORMAL':
      return 'normal'
    default:
      return 'unknown'
  }
}

export function formatReferenceRange(
  { low, high }: ReferenceRangeBounds,
  formatNumber: (value: number) => string,
) {
  if (low !== null && high !== null) return `${formatNumber(low)}–${formatNumber(high)}`
  if (high !== null) return `< ${formatNumber(high)}`
  if (low !== null) return `> ${formatNumber(low)}`
  return ''
}

export function formatRawReferenceRangeForDisplay(range: string | null | undefined) {
  return range?.trim() ?? ''
}

export function appendReferenceRangeUnit(range: string, unit: string | null | undefined) {
  const text = range.trim()
  const ending = unit?.trim() ?? ''
  return text.endsWith(ending) ? text : `${text} ${ending}`
}

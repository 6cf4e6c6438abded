import type { ReferenceRangeBounds } from '@/indicators/reference-ranges'

/**
 * A number as briefly as it can be written. Converted values carry the noise of binary fractions, as in
 * 97.24000000000001, which twelve digits leave out.
 */
export function formatPlainNumber(value: number) {
  return String(Number(value.toPrecision(12)))
}

/** A measured value with the digits that matter beside its range, for charts and cards. */
export function formatValue(value: number, range?: ReferenceRangeBounds) {
  const size = Math.abs(value)
  const decimals = size >= 100 ? 0 : size >= 10 ? 1 : 2
  if (size > 0 && size < 10 && isNarrow(range)) return fixed(value, 3)
  return String(Number(fixed(value, decimals)))
}

/** The same for a column of values, which keep their last zeros. */
export function formatListedValue(value: number, range?: ReferenceRangeBounds) {
  if (Math.abs(value) >= 100) return fixed(value, 1)
  return fixed(value, isNarrow(range) ? 3 : 2)
}

/** Of urine's density, 1.003 to 1.030, two decimals tell nothing. */
function isNarrow({ low, high }: ReferenceRangeBounds = { low: null, high: null }) {
  return high !== null && high - (low ?? 0) < 0.1
}

/** A trace that is there never reads as 0. */
function fixed(value: number, decimals: number) {
  const text = value.toFixed(decimals)
  return value !== 0 && Number(text) === 0 ? formatPlainNumber(Number(value.toPrecision(2))) : text
}

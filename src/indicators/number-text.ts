/**
 * A number as briefly as it can be written. Converted values carry the noise of binary fractions, as in
 * 97.24000000000001, which twelve digits leave out.
 */
export function formatPlainNumber(value: number) {
  return String(Number(value.toPrecision(12)))
}

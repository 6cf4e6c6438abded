/** Amounts that differ by less are the same. */
const tolerance = 0.000001

/** A dose as people write it, in quarters: 1½. */
export function fmtDose(amount: number) {
  const quarters = Math.round(Math.max(0, amount + tolerance) * 4)
  const whole = Math.floor(quarters / 4)
  const fraction = ['', '¼', '½', '¾'][quarters % 4]!
  return whole > 0 ? `${whole}${fraction}` : fraction || '0'
}

/** A dose as pictures of pills: whole ones, and a half for whatever remains. */
export function splitDose(amount: number) {
  const full = Math.max(0, Math.floor(amount + tolerance))
  const hasHalf = amount - full > tolerance
  return { full, hasHalf, items: full + Number(hasHalf) }
}

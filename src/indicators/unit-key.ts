/**
 * The form in which the printed units of report values are compared and stored. Metrics compare theirs by
 * `normalizeUserMetricUnit`, which gives other texts.
 */
export function unitKey(unit: string | null | undefined) {
  return (
    (unit ?? '')
      .replace(/\s+/g, '')
      .replace(/[µμ]/g, 'u')
      .replace(/^[×xX*](?=10)/, '')
      .replace(/[⁰¹²³⁴-⁹]/g, (raised) => raised.normalize('NFKC'))
      .replace(/10(?=\d+\/)/, '10^')
      .replace(/[×xX]/g, '*')
      .toLowerCase() || null
  )
}

/**
 * What a result was measured in, as the person's own lab concepts compare and store it. Metrics use
 * `localSpecimenFamily`, which gives other texts.
 */
export function specimenFamily(specimen: string | null | undefined) {
  const text = specimen?.trim().toLowerCase() ?? ''
  if (/尿|urine/.test(text)) return 'urine'
  if (/血|serum|plasma|blood/.test(text)) return 'blood'
  return text || null
}

export function specimensCompatible(
  one: string | null | undefined,
  other: string | null | undefined,
) {
  const [family, otherFamily] = [specimenFamily(one), specimenFamily(other)]
  return family === null || otherFamily === null || family === otherFamily
}

export function specimenFromReportType(reportType: string | null | undefined) {
  const type = reportType?.toLowerCase() ?? ''
  if (/尿|urine|urinalysis/.test(type)) return 'urine'
  if (/血常规|cbc|blood_test/.test(type)) return 'blood'
  return null
}

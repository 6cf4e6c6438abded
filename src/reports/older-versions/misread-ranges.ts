import { deriveNormalizedReferenceRange } from '@/indicators/reference-ranges'
import type { Sql } from '@/platform/database.types'

interface JudgedRow {
  id: string
  rawReferenceRange: string
  rawUnit: string | null
  normalizedUnit: string | null
  low: number | null
  high: number
}

/**
 * Earlier versions took the power in "4-10^9个/L" for a part of the number, and so called every high count normal.
 * Only bounds that were read like this are replaced.
 */
export async function correctMisreadRanges(db: Sql) {
  for (const table of ['observations', 'user_lab_concept_observations']) {
    const rows = await db.all<JudgedRow>(`
      SELECT id, raw_reference_range AS rawReferenceRange, raw_unit AS rawUnit,
        normalized_unit AS normalizedUnit, normalized_ref_low AS low, normalized_ref_high AS high
      FROM ${table}
      WHERE normalized_ref_high >= 1000 AND raw_reference_range LIKE '%10%'`)
    for (const row of rows) {
      const high = findCorrectHigh(row)
      if (high === null) continue
      await db.run(`UPDATE ${table} SET normalized_ref_high = ? WHERE id = ?`, [high, row.id])
    }
  }
}

function findCorrectHigh({ rawReferenceRange, low, high, ...units }: JudgedRow) {
  const read = (text: string) =>
    deriveNormalizedReferenceRange({
      ...units,
      rawReferenceRange: text,
      rawValue: null,
      normalizedValue: null,
    })
  // Without the unit behind it, the power is a part of the number.
  const misread = read(rawReferenceRange.replace(/\s*(?:[个個]|cells?)?\s*[/／][^/／]*$/i, ''))
  const range = read(rawReferenceRange)
  const wasMisread = misread.low === low && misread.high === high && range.low === low
  return wasMisread && range.high !== high ? range.high : null
}

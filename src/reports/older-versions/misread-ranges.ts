import {
  appendReferenceRangeUnit,
  deriveNormalizedReferenceRange,
} from '@/indicators/reference-ranges'
import type { Sql } from '@/platform/database.types'

interface StoredRange {
  printed: string
  rawUnit: string | null
  normalizedUnit: string | null
  low: number | null
  high: number
}

/**
 * Earlier versions took the power in "4-10^9个/L" for a part of the number, and so called every high count normal; that
 * in "0-1.0*10^3 copies/mL" they left out. Only upper bounds that are wrong by a power of ten are replaced.
 */
export async function correctMisreadRanges(db: Sql) {
  for (const table of ['observations', 'user_lab_concept_observations']) {
    // Thousands of results share a few ranges.
    const ranges = await db.all<StoredRange>(`
      SELECT DISTINCT raw_reference_range AS printed, raw_unit AS rawUnit,
        normalized_unit AS normalizedUnit, normalized_ref_low AS low, normalized_ref_high AS high
      FROM ${table}
      WHERE normalized_ref_high > 0 AND raw_reference_range GLOB '*10[*^eE¹²³⁴-⁹]*'`)
    for (const range of ranges) {
      const { printed, rawUnit, normalizedUnit, low, high } = range
      const correctHigh = findCorrectHigh(range)
      if (correctHigh === null) continue
      await db.run(
        `UPDATE ${table} SET normalized_ref_high = ?
          WHERE raw_reference_range = ? AND raw_unit IS ? AND normalized_unit IS ?
            AND normalized_ref_low IS ? AND normalized_ref_high = ?`,
        [correctHigh, printed, rawUnit, normalizedUnit, low, high],
      )
    }
  }
}

function findCorrectHigh({ printed, low, high, ...units }: StoredRange) {
  // A printed range seldom names its unit, but germs and viruses are counted in a millilitre.
  const isOfGerms = /ml|毫升/i.test(units.rawUnit ?? '')
  const range = deriveNormalizedReferenceRange({
    ...units,
    rawReferenceRange: isOfGerms ? appendReferenceRangeUnit(printed, units.rawUnit) : printed,
    rawValue: null,
    normalizedValue: null,
  })
  if (range.high === null || range.low !== low) return null
  const power = Number(Math.log10(high / range.high).toFixed(9))
  return power !== 0 && Number.isInteger(power) ? range.high : null
}

/*
 * Collects the hospital names from observations and grouped trend points, then numbers them H1, H2
 * and so on in sorted order.
 */
import type { HospitalLabels } from '@/export/document/trend-chart'
import type { ExportPayload } from '@/export/export-payload'
import { pointsOf } from '@/export/trend-read-model'
import { compareNames } from '@/indicators/collation'

/** One short label for each hospital of a report, the same on all charts. */
export function buildGlobalHospitalLabelMap({
  observations,
  organizedLabGroups = [],
  personalRecordGroups,
}: Pick<
  ExportPayload,
  'observations' | 'organizedLabGroups' | 'personalRecordGroups'
>): HospitalLabels {
  const points = [...organizedLabGroups, ...personalRecordGroups].flatMap(pointsOf)
  const names = new Set<string>()
  for (const results of [observations, points]) {
    // Blank names are skipped and the rest trimmed, so " A " and "A" share one label.
    for (const { hospitalName } of results) if (hospitalName?.trim()) names.add(hospitalName.trim())
  }
  // Sorting before numbering makes labels independent of the order of results.
  return new Map([...names].sort(compareNames).map((name, index) => [name, `H${index + 1}`]))
}

import { idsOf } from '@/store/row-look-up'
import { listUserMetricConceptGroupingOptions } from '@/user-metrics/metric-listings'
import { listUserMetricRecordPreviews } from '@/user-metrics/record-listings'

/** The trends with something on them, by name: the kind and the number of their values. */
export async function readShownTrends() {
  const shown: Record<string, string> = {}
  for (const { concept, series } of await listUserMetricConceptGroupingOptions()) {
    const { length } = await listUserMetricRecordPreviews(idsOf(series))
    if (length > 0) shown[concept.displayName] = `${series[0]!.valueKind} ${length}`
  }
  return shown
}

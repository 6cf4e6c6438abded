import type { CheckInSymptoms } from '@/check-in/check-in-symptoms'

/** The values of these signals alone. */
export function filterCustomSymptoms(
  signals: readonly { id: string }[],
  values: CheckInSymptoms['custom'] = {},
): CheckInSymptoms['custom'] {
  const ids = new Set(signals.map(({ id }) => id))
  return keepEntries(values, (id) => ids.has(id))
}

/** What a level meant on its day counts for as long as that level stays chosen. */
export function preserveMatchingCustomSignalSnapshots(
  snapshots: CheckInSymptoms['customSignalSnapshots'] = {},
  values: CheckInSymptoms['custom'] = {},
): CheckInSymptoms['customSignalSnapshots'] {
  return keepEntries(snapshots, (id, snapshot) => snapshot.value === values[id])
}

function keepEntries<Value>(
  map: Readonly<Record<string, Value>>,
  isKept: (key: string, value: Value) => boolean,
) {
  const kept = Object.entries(map).filter(([key, value]) => isKept(key, value))
  return kept.length > 0 ? Object.fromEntries(kept) : undefined
}

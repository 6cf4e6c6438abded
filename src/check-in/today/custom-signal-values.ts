import type { SignalLevel } from '@/body-signals/preset-signals'
import type { CheckInSymptoms } from '@/check-in/check-in-symptoms'

const LONG_LABEL = 4

/** How many chips of a signal stand beside each other: four with long words don't fit on a phone. */
export function bodySignalChipColumns(options: readonly SignalLevel[], isWide: boolean) {
  const hasLongLabel = options.some(({ label }) => [...label.trim()].length >= LONG_LABEL)
  return !isWide && options.length >= 4 && hasLongLabel ? 2 : options.length
}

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

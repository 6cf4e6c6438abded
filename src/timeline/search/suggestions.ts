import type { CustomBodySignal } from '@/body-signals/custom-signal-store'
import type { Medication } from '@/medications/medication'
import type { TimelineEntry } from '@/timeline/timeline-entry'

const MOST_SUGGESTIONS = 4
const WITHOUT_RECORDS = ['关节', '羟氯喹', '发热']

interface SuggestionSources {
  customSignals: readonly Pick<CustomBodySignal, 'name'>[]
  medications: readonly Pick<Medication, 'name' | 'isActive'>[]
  /** Newest first. */
  entries: readonly TimelineEntry[]
}

/** Words that the person may look for: of each kind first, then whatever there is more of. */
export function buildTimelineSearchSuggestions({
  customSignals,
  medications,
  entries,
}: SuggestionSources) {
  const signals = customSignals.map(({ name }) => name)
  const medicines = medications.filter(({ isActive }) => isActive).map(({ name }) => name)
  const hospitals = recentHospitals(entries)
  const words = [
    ...signals.slice(0, 2),
    ...medicines.slice(0, 1),
    ...hospitals.slice(0, 1),
    ...signals.slice(2),
    ...medicines.slice(1),
    ...hospitals.slice(1),
  ]
  const suggestions = new Set(words.map((word) => word.trim()).filter(Boolean))
  return suggestions.size > 0 ? [...suggestions].slice(0, MOST_SUGGESTIONS) : WITHOUT_RECORDS
}

/** No more than can be suggested. */
function recentHospitals(entries: readonly TimelineEntry[]) {
  const hospitals = new Set<string>()
  for (const { visits = [] } of entries) {
    for (const { hospitalName } of visits) hospitals.add(hospitalName)
    if (hospitals.size >= MOST_SUGGESTIONS) break
  }
  return [...hospitals]
}

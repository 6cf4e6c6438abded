import {
  type CustomBodySignalInput,
  deleteCustomBodySignal,
  listCustomBodySignals,
  saveCustomBodySignal,
  setCustomBodySignalActive,
} from '@/body-signals/custom-signal-store'
import {
  getPreviousBodyWeight,
  listBodySignalEntriesForDate,
  listBodySignalEntriesSince,
} from '@/body-signals/signal-entries'
import {
  type BodySignalPreference,
  listBodySignalPreferences,
  saveBodySignalPreferences,
} from '@/body-signals/signal-preferences'

const asData = async <Data>(result: Promise<Data>) => ({ data: await result })

export const bodySignalsApi = {
  list: () => asData(listCustomBodySignals()),
  listActive: () => asData(listCustomBodySignals(true)),
  save: (input: CustomBodySignalInput, found?: CustomBodySignalInput) =>
    asData(saveCustomBodySignal(input, found)),
  setActive: (id: string, isActive: boolean) => asData(setCustomBodySignalActive(id, isActive)),
  delete: (id: string) => asData(deleteCustomBodySignal(id)),
  listPreferences: () => asData(listBodySignalPreferences()),
  savePreferences: (
    preferences: readonly BodySignalPreference[],
    found?: readonly BodySignalPreference[],
  ) => asData(saveBodySignalPreferences(preferences, found)),
  listEntriesForDate: (date: string) => asData(listBodySignalEntriesForDate(date)),
  listEntriesSince: (date: string) => asData(listBodySignalEntriesSince(date)),
  previousWeight: (date: string) => asData(getPreviousBodyWeight(date)),
}

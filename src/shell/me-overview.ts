import { checkInsApi } from '@/check-in/check-in-store'
import type { Medication } from '@/medications/medication'
import { listMedications } from '@/medications/medication-store'
import {
  loadVisitReminderSettings,
  type VisitReminderSettings,
} from '@/medications/reminders/visit-reminder-settings'
import { getCurrentUserId } from '@/store/local-db'
import { readTogether } from '@/store/read-together'
import { createWarmupCache } from '@/store/warmup-cache'

/** What the Me tab shows of the record. The account itself comes from the service, which may take its time. */
export interface MeTabOverview {
  medications: readonly Medication[]
  /** Null until it was read. */
  recordedDays: number | null
  visitSettings: VisitReminderSettings
}

const me = createWarmupCache({ getScopeKey: getCurrentUserId, load: readOverview })

async function readOverview(): Promise<MeTabOverview> {
  const { days, ...overview } = await readTogether({
    medications: listMedications(),
    days: checkInsApi.getRecordedDayCount(),
    visitSettings: loadVisitReminderSettings(),
  })
  return { ...overview, recordedDays: days.data.count }
}

export function getMeTabOverview(options?: { force?: boolean }) {
  return me.get(undefined, options)
}

/** What can be shown at once. */
export const peekMeTabOverview = () => me.peek()

export const clearMeTabOverview = () => me.clear()

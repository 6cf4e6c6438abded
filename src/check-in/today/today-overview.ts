import { bodySignalsApi } from '@/body-signals/body-signals-api'
import type { CustomBodySignal } from '@/body-signals/custom-signal-store'
import type { BodySignalEntry } from '@/body-signals/signal-entries'
import type { BodySignalPreference } from '@/body-signals/signal-preferences'
import type { CheckIn } from '@/check-in/check-in'
import { checkInsApi } from '@/check-in/check-in-store'
import { type LocalPhoto, photosApi } from '@/check-in/photos/photo-store'
import type { DayDose } from '@/check-in/today/day-doses'
import type { Medication } from '@/medications/medication'
import { medicationsApi } from '@/medications/medication-store'
import { todayISO } from '@/store/ids-and-times'
import { assertLegacyRecoveryEmptyRead } from '@/store/legacy-recovery-status'
import { getCurrentUserId } from '@/store/local-db'
import { readTogether } from '@/store/read-together'
import { createWarmupCache } from '@/store/warmup-cache'

/** What the Today tab shows of one day. */
export interface TodayTabOverview {
  date: string
  medications: Medication[]
  checkIn: CheckIn | null
  photos: LocalPhoto[]
  /** Those that the check-in asks for. */
  bodySignals: CustomBodySignal[]
  /** Also those that it no longer asks for: photos may show them. */
  knownSignals: CustomBodySignal[]
  bodySignalPreferences: BodySignalPreference[]
  bodySignalEntries: Pick<BodySignalEntry, 'signalId' | 'value' | 'note'>[]
  /** By medicine, until the day is read again: doses that only their tick had kept when the plan changed. */
  untickedDoses?: Readonly<Record<string, readonly DayDose[]>>
}

const today = createWarmupCache({ getScopeKey: nameToday, load: readToday })

function nameToday() {
  const userId = getCurrentUserId()
  return userId && `${userId}:${todayISO()}`
}

/** A day that ends meanwhile ends the read, too: the cache finds that its name has changed. */
async function readToday(): Promise<TodayTabOverview> {
  const userId = getCurrentUserId()
  const date = todayISO()
  const { medications, checkIn, photos, signals, all, preferences, entries } = await readTogether({
    medications: medicationsApi.list(),
    checkIn: checkInsApi.getToday(),
    photos: photosApi.listForDate(date),
    signals: bodySignalsApi.listActive(),
    all: bodySignalsApi.list(),
    preferences: bodySignalsApi.listPreferences(),
    entries: bodySignalsApi.listEntriesForDate(date),
  })
  const overview = {
    date,
    medications: medications.data,
    checkIn: checkIn.data,
    photos: photos.data,
    bodySignals: signals.data,
    knownSignals: all.data,
    bodySignalPreferences: preferences.data,
    bodySignalEntries: entries.data,
  }
  const recorded = [overview.medications, overview.photos, overview.bodySignalEntries]
  const count = recorded.flat().length + Number(overview.checkIn !== null)
  assertLegacyRecoveryEmptyRead(userId, count)
  return overview
}

export function getTodayTabOverview(options?: { force?: boolean }) {
  return today.get(undefined, options)
}

/** What can be shown at once; nothing once another day has begun. */
export const peekTodayTabOverview = () => today.peek()

/** Keeps what a save has made of the day, for the next time that the tab is built. */
export function rememberTodayTabOverview(overview: TodayTabOverview) {
  today.update((held) => (held.date === overview.date ? overview : held))
}

export const clearTodayTabOverview = () => today.clear()

import { bodySignalsApi } from '@/body-signals/body-signals-api'
import type { Medication } from '@/medications/medication'
import { medicationsApi } from '@/medications/medication-store'
import { assertLegacyRecoveryEmptyRead } from '@/store/legacy-recovery-status'
import { getCurrentUserId } from '@/store/local-db'
import { readTogether } from '@/store/read-together'
import { readUntilWritten } from '@/store/until-written'
import { createWarmupCache } from '@/store/warmup-cache'
import type { SignalContext } from '@/timeline/search/day-search'
import { timelineApi } from '@/timeline/timeline-api'
import type { TimelineEntry } from '@/timeline/timeline-entry'

/** All that the Timeline tab shows. */
export interface TimelineTabOverview {
  /** Newest first. */
  entries: readonly TimelineEntry[]
  signals: SignalContext
  medications: readonly Medication[]
}

const FIRST_DAY = '0001-01-01'

const readSignals = readUntilWritten(async (): Promise<SignalContext> => {
  const { customSignals, presetPreferences, presetEntries } = await readTogether({
    customSignals: bodySignalsApi.list(),
    presetPreferences: bodySignalsApi.listPreferences(),
    presetEntries: bodySignalsApi.listEntriesSince(FIRST_DAY),
  })
  return {
    customSignals: customSignals.data,
    presetPreferences: presetPreferences.data,
    presetEntries: presetEntries.data,
  }
})

async function readOverview(): Promise<TimelineTabOverview> {
  const userId = getCurrentUserId()
  const { timeline, signals, medications } = await readTogether({
    timeline: timelineApi.get(),
    signals: readSignals(),
    medications: medicationsApi.list(),
  })
  assertLegacyRecoveryEmptyRead(userId, timeline.data.length)
  return { entries: timeline.data, signals, medications: medications.data }
}

const overview = createWarmupCache({ getScopeKey: getCurrentUserId, load: readOverview })

export function getTimelineTabOverview(options?: { force?: boolean }) {
  return overview.get(undefined, options)
}

/** What can be shown at once. */
export const peekTimelineTabOverview = () => overview.peek()

export const clearTimelineTabOverview = () => overview.clear()

import type { CustomBodySignal } from '@/body-signals/custom-signal-store'
import type { BodySignalEntry } from '@/body-signals/signal-entries'
import type { BodySignalPreference } from '@/body-signals/signal-preferences'
import { findRows } from '@/store/row-look-up'
import { customSignalRows, presetSignalRows, symptomRows } from '@/timeline/day-card/signal-values'
import { dailySummary, formatDateLabel, medicationSideEffectGroups } from '@/timeline/day-summary'
import { textMatches } from '@/timeline/highlight'
import { manualRecordLabel } from '@/timeline/list/manual-record-preview'
import type { TimelineDaily, TimelineEntry } from '@/timeline/timeline-entry'
import { visitPaperTexts } from '@/timeline/visit-card/visit-papers'
import { t } from '@/ui/locale'

/** What is known of the signals that days speak of. */
export interface SignalContext {
  customSignals: readonly CustomBodySignal[]
  /** Those of all days. */
  presetEntries: readonly BodySignalEntry[]
  presetPreferences: readonly BodySignalPreference[]
}

type SearchPart = string | null | undefined

/** Gives what a day can be found by. The text of a day is made once, for as long as the day stays the same. */
export function createDayHaystacks(today: string, signals: SignalContext) {
  const kept = new WeakMap<TimelineEntry, string>()
  return (entry: TimelineEntry) => {
    let text = kept.get(entry)
    if (text === undefined) kept.set(entry, (text = entryHaystack(entry, today, signals)))
    return text
  }
}

export function entryHaystack(entry: TimelineEntry, today: string, signals: SignalContext) {
  const { date, daily, visits = [], manualRecords = [] } = entry
  const parts: SearchPart[] = [
    date,
    formatDateLabel(date, today).label,
    ...(daily ? dailyParts(date, daily, signals) : []),
    ...visits.flatMap((visit) => [
      visit.hospitalName,
      t('timeline.visitRecord'),
      ...visitPaperTexts(visit),
    ]),
    ...manualRecords.flatMap((record) => [
      manualRecordLabel(record.type),
      record.title,
      record.hospitalName,
      record.departmentName,
      record.doctorName,
      record.examinationNotes,
      record.notes,
      ...record.medications.flatMap(({ name, strength, directions }) => [
        name,
        strength,
        directions,
      ]),
    ]),
  ]
  return parts.join(' ').toLowerCase()
}

function dailyParts(date: string, daily: TimelineDaily, signals: SignalContext): SearchPart[] {
  const { symptoms, medications, note, photos } = daily
  const entries = findRows(signals.presetEntries, 'date', date)
  const rows = [...symptomRows(symptoms), ...customSignalRows(signals.customSignals, symptoms)]
  return [
    dailySummary(daily),
    note,
    t('timeline.daily'),
    ...medications.map(({ name }) => name),
    ...doseNotes(daily),
    ...medicationSideEffectGroups(daily).flatMap(({ medicationName, effects }) => [
      medicationName,
      ...effects,
    ]),
    ...rows.filter(([, value]) => value !== null).flat(),
    ...presetSignalRows(entries, signals.presetPreferences).flat(),
    ...photos.map(({ caption }) => caption),
  ]
}

function doseNotes({ medications }: Pick<TimelineDaily, 'medications'>) {
  return medications.flatMap(({ doseNotes }) => Object.values(doseNotes ?? {}).filter(Boolean))
}

const MOST_TEXT_TAGS = 3
const MOST_SIGNAL_TAGS = 4

/** Short texts that say what of the day a search has found. */
export function dayHitTags(
  date: string,
  daily: TimelineDaily,
  query: string,
  { customSignals, presetEntries, presetPreferences }: SignalContext,
) {
  const matching = (texts: readonly string[]) =>
    texts.filter((text) => textMatches(text, query)).slice(0, MOST_TEXT_TAGS)
  const matchingRows = (rows: readonly (readonly [string, string | null])[]) =>
    rows
      .filter(([name, value]) => value !== null && [name, value].some((x) => textMatches(x, query)))
      .map((row) => row.join(' · '))
      .slice(0, MOST_SIGNAL_TAGS)
  const { symptoms, medications, note, photos } = daily
  const effects = medicationSideEffectGroups(daily).flatMap((group) => group.effects)
  return [
    ...matching(note ? [note] : []),
    ...matching(medications.map(({ name }) => name)),
    ...matching(doseNotes(daily)),
    ...matching([...new Set(effects)]),
    ...matching(photos.flatMap(({ caption }) => caption ?? [])),
    ...matchingRows([...symptomRows(symptoms), ...customSignalRows(customSignals, symptoms)]),
    ...matchingRows(presetSignalRows(findRows(presetEntries, 'date', date), presetPreferences)),
  ]
}

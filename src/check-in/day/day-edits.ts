import type { CustomBodySignal } from '@/body-signals/custom-signal-store'
import type { PresetBodySignal } from '@/body-signals/preset-signals'
import type { BodySignalEntryInput } from '@/body-signals/signal-entries'
import { customBodySignalValueSnapshot } from '@/body-signals/signal-levels'
import type { CheckInSymptoms } from '@/check-in/check-in-symptoms'
import {
  changedSymptomKeys,
  type DailyRecordChanges,
  type DailyRecordNewPhoto,
  type DailyRecordSnapshot,
} from '@/check-in/day/daily-record'
import { isSameJson } from '@/store/record-patch'

/** The day as its form shows it. */
export interface DayEdits {
  symptoms: CheckInSymptoms
  note: string
  signals: SignalEntries
  photos: readonly EditedPhoto[]
  /** The number fields whose text is no number. */
  invalidFields: readonly string[]
}

/** By preset. */
export type SignalEntries = Readonly<Record<string, BodySignalEntryInput>>

export interface EditedPhoto {
  /** None before the photo is saved. */
  id?: string
  uri: string
  thumbUri: string | null
  caption: string
  /** Of a new photo. */
  capturedAt?: string
}

export function startDayEdits({ checkIn, signals, photos }: DailyRecordSnapshot): DayEdits {
  return {
    symptoms: checkIn?.symptoms ?? {},
    note: checkIn?.note ?? '',
    signals: Object.fromEntries(signals.map((entry) => [entry.signalId, entry])),
    photos: photos.map((photo) => ({ ...photo, caption: photo.caption ?? '' })),
    invalidFields: [],
  }
}

/** What a save would change; without a member when that is nothing. */
export function collectDayChanges(
  snapshot: DailyRecordSnapshot,
  edits: DayEdits,
): DailyRecordChanges {
  const before = startDayEdits(snapshot)
  const signals = changedSignals(before.signals, edits.signals)
  const keptIds = new Set(edits.photos.map(({ id }) => id))
  const removedPhotoIds = snapshot.photos.map(({ id }) => id).filter((id) => !keptIds.has(id))
  const captions = edits.photos.flatMap(({ id, caption }) => {
    const stored = id && before.photos.find((photo) => photo.id === id)
    return stored && stored.caption !== caption ? [[id, caption] as const] : []
  })
  const addedPhotos = edits.photos.flatMap(({ uri, caption, capturedAt }): DailyRecordNewPhoto[] =>
    capturedAt ? [{ uri, capturedAt, caption: caption.trim() || null }] : [],
  )
  return {
    ...(changedSymptomKeys(before.symptoms, edits.symptoms).length > 0 && {
      symptoms: edits.symptoms,
    }),
    ...(edits.note !== before.note && { note: edits.note }),
    ...(signals.length > 0 && { signals: Object.fromEntries(signals) }),
    ...(removedPhotoIds.length > 0 && { removedPhotoIds }),
    ...(captions.length > 0 && { photoCaptions: Object.fromEntries(captions) }),
    ...(addedPhotos.length > 0 && { addedPhotos }),
  }
}

function changedSignals(before: SignalEntries, after: SignalEntries) {
  const told = (entry?: BodySignalEntryInput) => entry && [entry.value, entry.note ?? '']
  return Object.keys({ ...before, ...after })
    .filter((id) => !isSameJson(told(before[id]), told(after[id])))
    .map((id) => [id, after[id] ?? null] as const)
}

/** Changes the form, from whatever it holds when the change comes. */
export type EditDay = (change: (edits: DayEdits) => Partial<DayEdits>) => void

/** The signals with another entry of the preset, or without one. */
export function withEntry(
  signals: SignalEntries,
  signalId: string,
  entry: BodySignalEntryInput | undefined,
): SignalEntries {
  const { [signalId]: _, ...others } = signals
  return entry ? { ...others, [signalId]: entry } : others
}

/** The entry with another number in one field; nothing once no number is left. */
export function withMeasurement(
  { id: signalId, fields = [] }: PresetBodySignal,
  entry: BodySignalEntryInput | undefined,
  field: string,
  number: number | undefined,
): BodySignalEntryInput | undefined {
  const held = entry?.value.kind === 'numeric' ? entry.value.values : {}
  const typed = { ...held, [field]: number }
  const values = fields.flatMap(({ key }) => {
    const value = typed[key]
    return value === undefined ? [] : [[key, value] as const]
  })
  if (values.length === 0) return undefined
  return { ...entry, signalId, value: { kind: 'numeric', values: Object.fromEntries(values) } }
}

/** The answers with this level of the person's own signal, and what it means today; or without one. */
export function withOwnLevel(
  symptoms: CheckInSymptoms,
  signal: CustomBodySignal,
  level: string | undefined,
): CheckInSymptoms {
  const levels = { ...symptoms.custom }
  const meanings = { ...symptoms.customSignalSnapshots }
  if (level === undefined) {
    delete levels[signal.id]
    delete meanings[signal.id]
  } else {
    levels[signal.id] = level
    const meaning = customBodySignalValueSnapshot(signal, level)
    if (meaning) meanings[signal.id] = meaning
  }
  return {
    ...symptoms,
    custom: Object.keys(levels).length > 0 ? levels : undefined,
    customSignalSnapshots: Object.keys(meanings).length > 0 ? meanings : undefined,
  }
}

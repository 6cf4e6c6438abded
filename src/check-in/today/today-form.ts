import { normalizeBodyWeightUnit, weightFromKg, formatBodyWeight } from '@/body-signals/body-weight'
import type { BodySignalPreference } from '@/body-signals/signal-preferences'
import type { CheckInMedication } from '@/check-in/check-in'
import type { CheckInSymptoms } from '@/check-in/check-in-symptoms'
import { filterCustomSymptoms } from '@/check-in/today/custom-signal-values'
import type { TodayTabOverview } from '@/check-in/today/today-overview'
import { doseAmountsForWeekday } from '@/medications/doses'
import type { Medication } from '@/medications/medication'
import { activeDoseIndicesForDate, weekdayIndexForDate } from '@/medications/schedule'
import {
  buildMedicationSideEffectSelection,
  type MedicationSideEffectSelection,
  sanitizeMedicationSideEffectSelection,
} from '@/medications/side-effects/side-effect-selection'

/** The questions whose answers stand in the check-in itself. */
export const ANSWERS = [
  'mood',
  'fatigue',
  'sleep',
  'jointDiscomfort',
  'rash',
  'fever',
  'mouthUlcer',
  'foamyOrBloodyUrine',
] as const satisfies readonly (keyof CheckInSymptoms)[]

/**
 * All that can be entered for a day, each under a key of its own: so an edit names exactly what the person
 * touched, and saving it leaves everything else alone.
 */
export interface TodayForm extends Pick<CheckInSymptoms, (typeof ANSWERS)[number]> {
  /** As typed. */
  temperature: string
  note: string
  [dose: `taken:${string}`]: boolean | undefined
  [doseNote: `doseNote:${string}`]: string | undefined
  [customSignal: `custom:${string}`]: string | boolean | undefined
  [medicationName: `effects:${string}`]: string[] | undefined
  [preset: `signal:${string}`]: BodySignalDraft | undefined
}

/** The value of a preset while it is being entered. */
export interface BodySignalDraft {
  scaleValue?: string
  /** The fields that apply, or the one mark that none does. */
  multiValues: string[]
  /** As typed, by field; the weight in the person's unit. */
  numericValues: Record<string, string>
  note: string
}

export const NONE_APPLIES = '__none__'

export const EMPTY_DRAFT: BodySignalDraft = { multiValues: [], numericValues: {}, note: '' }

/** An injection whose note the person is writing. */
export interface NotedDose {
  medication: Medication
  slot: number
}

export const takenKey = (medicationId: string, slot: number) =>
  `taken:${medicationId}:${slot}` as const
export const doseNoteKey = (medicationId: string, slot: number) =>
  `doseNote:${medicationId}:${slot}` as const

export function plannedDoses(medication: Medication, date: string) {
  return doseAmountsForWeekday(medication, weekdayIndexForDate(date))
}

/** The medicines that have a dose on the overview's day. */
export function shownMedications({ medications, date }: TodayTabOverview) {
  return medications.filter(
    (one) => one.isActiveToday && plannedDoses(one, date).some((amount) => amount > 0),
  )
}

export function countTaken(form: TodayForm, medication: Medication, date: string) {
  const planned = activeDoseIndicesForDate(medication, date)
  return planned.filter((slot) => form[takenKey(medication.id, slot)]).length
}

/** Of the doses that this very day has, which may be fewer than the plan's. */
export function isAllTaken(form: TodayForm, medications: readonly Medication[], date: string) {
  const isTaken = (one: Medication) =>
    countTaken(form, one, date) === activeDoseIndicesForDate(one, date).length
  return medications.length > 0 && medications.every(isTaken)
}

/** What the record says of the day. */
export function hydrateTodayOverview(overview: TodayTabOverview): TodayForm {
  const { checkIn, bodySignals, bodySignalEntries, bodySignalPreferences } = overview
  const symptoms = checkIn?.symptoms ?? {}
  const form: TodayForm = {
    fever: 'normal',
    temperature: symptoms.temperatureCelsius?.toString() ?? '',
    note: checkIn?.note ?? '',
  }
  for (const key of ANSWERS)
    if (symptoms[key] != null) Object.assign(form, { [key]: symptoms[key] })
  for (const entry of checkIn?.medications ?? []) {
    for (const slot of takenSlots(entry)) form[takenKey(entry.medicationId, slot)] = true
    for (const [slot, note] of Object.entries(entry.doseNotes ?? {}))
      form[doseNoteKey(entry.medicationId, Number(slot))] = note
  }
  const custom = filterCustomSymptoms(bodySignals, symptoms.custom) ?? {}
  for (const [id, value] of Object.entries(custom)) form[`custom:${id}`] = value
  const names = shownMedications(overview).map(({ name }) => name)
  for (const [name, effects] of Object.entries(readSideEffects(symptoms, names)))
    form[`effects:${name}`] = effects
  const drafts = bodySignalDraftsFromEntries(bodySignalEntries, bodySignalPreferences)
  for (const [id, draft] of Object.entries(drafts)) form[`signal:${id}`] = draft
  return form
}

/** Older entries only tell how much was taken: then it were the day's first doses. */
export function takenSlots(entry: CheckInMedication): number[] {
  const { takenDoseIndices, takenDoses, takenPills, pillsPerTime } = entry
  if (takenDoseIndices) return takenDoseIndices
  const count = takenDoses ?? Math.round(takenPills / (pillsPerTime || 1))
  return Array.from({ length: Math.max(0, count) }, (_, slot) => slot)
}

/** The side effects of these medicines. Older days have one list for all of them. */
export function readSideEffects(
  symptoms: CheckInSymptoms,
  names: readonly string[],
): MedicationSideEffectSelection {
  const { medicationSideEffectsByMedication: byName, medicationSideEffects: all = [] } = symptoms
  return byName
    ? sanitizeMedicationSideEffectSelection(byName, names)
    : buildMedicationSideEffectSelection(names, all)
}

export function bodySignalDraftsFromEntries(
  entries: TodayTabOverview['bodySignalEntries'],
  preferences: readonly BodySignalPreference[],
): Record<string, BodySignalDraft> {
  const unit = weightUnit(preferences)
  return Object.fromEntries(
    entries.map(({ signalId, value, note }) => {
      const draft: BodySignalDraft = { ...EMPTY_DRAFT, note: note ?? '' }
      if (value.kind === 'scale') draft.scaleValue = value.value
      else if (value.kind === 'multi')
        draft.multiValues = value.values.length > 0 ? value.values : [NONE_APPLIES]
      else
        draft.numericValues = Object.fromEntries(
          Object.entries(value.values).map(([field, number]) => [
            field,
            signalId === 'weight' ? formatBodyWeight(weightFromKg(number, unit)) : String(number),
          ]),
        )
      return [signalId, draft]
    }),
  )
}

export function weightUnit(preferences: readonly BodySignalPreference[]) {
  const weight = preferences.find(({ signal }) => signal.id === 'weight')
  return normalizeBodyWeightUnit(weight?.config.weightUnit)
}

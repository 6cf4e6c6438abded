import { normalizeBodyWeightUnit, weightFromKg, formatBodyWeight } from '@/body-signals/body-weight'
import { presentLevel } from '@/body-signals/signal-levels'
import type { BodySignalPreference } from '@/body-signals/signal-preferences'
import type { CheckInMedication } from '@/check-in/check-in'
import type { CheckInSymptoms } from '@/check-in/check-in-symptoms'
import { filterCustomSymptoms } from '@/check-in/today/custom-signal-values'
import { type DayDose, listDayDoses, readTakenDoses } from '@/check-in/today/day-doses'
import type { TodayTabOverview } from '@/check-in/today/today-overview'
import type { Medication } from '@/medications/medication'
import { activeDoseIndicesForDate } from '@/medications/schedule'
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
  dose: DayDose
  /** Which one of the day it is, from 1. */
  number: number
}

export const takenKey = (medicationId: string, dose: string) =>
  `taken:${medicationId}:${dose}` as const
export const doseNoteKey = (medicationId: string, dose: string) =>
  `doseNote:${medicationId}:${dose}` as const

/** The medicines that have a dose on the overview's day. */
export function shownMedications({ medications, date }: TodayTabOverview) {
  return medications.filter(
    (one) => one.isActiveToday && activeDoseIndicesForDate(one, date).length > 0,
  )
}

export interface MedicationOfDay {
  medication: Medication
  /** In order of time. */
  doses: readonly DayDose[]
}

/** The same with their doses. */
export function listShownDoses(overview: TodayTabOverview): MedicationOfDay[] {
  const { checkIn, date } = overview
  return shownMedications(overview).map((medication) => {
    const entry = checkIn?.medications.find(({ medicationId }) => medicationId === medication.id)
    const doses = listDayDoses(medication, date, recordedDoses(overview, medication, entry))
      .filter(({ amount }) => amount > 0)
      .sort((a, b) => a.time.localeCompare(b.time))
    return { medication, doses }
  })
}

/** Those that the day's entry has as taken, and those that were unticked a moment ago. */
export function recordedDoses(
  { untickedDoses }: TodayTabOverview,
  medication: Medication,
  entry: CheckInMedication | undefined,
): DayDose[] {
  return [...readTakenDoses(entry, medication), ...(untickedDoses?.[medication.id] ?? [])]
}

/** The shown doses that are not in the plan, as they are without their tick. */
export function listUnplannedDoses(overview: TodayTabOverview) {
  return Object.fromEntries(
    listShownDoses(overview).map(({ medication, doses }) => {
      const planned = listDayDoses(medication, overview.date).filter(({ amount }) => amount > 0)
      const unplanned = doses.filter(({ name }) => !planned.some((dose) => dose.name === name))
      return [medication.id, unplanned.map((dose) => ({ ...dose, isTaken: false, note: '' }))]
    }),
  )
}

export function countTaken(form: TodayForm, { medication, doses }: MedicationOfDay) {
  return doses.filter(({ name }) => form[takenKey(medication.id, name)]).length
}

export function isAllTaken(form: TodayForm, medications: readonly MedicationOfDay[]) {
  const isTaken = (one: MedicationOfDay) => countTaken(form, one) === one.doses.length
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
  const shown = listShownDoses(overview)
  for (const { medication, doses } of shown) {
    for (const { name, isTaken, note } of doses) {
      if (isTaken) form[takenKey(medication.id, name)] = true
      if (note) form[doseNoteKey(medication.id, name)] = note
    }
  }
  const custom = filterCustomSymptoms(bodySignals, symptoms.custom) ?? {}
  for (const signal of bodySignals)
    if (signal.id in custom) form[`custom:${signal.id}`] = presentLevel(signal, symptoms)
  const names = shown.map(({ medication }) => medication.name)
  for (const [name, effects] of Object.entries(readSideEffects(symptoms, names)))
    form[`effects:${name}`] = effects
  const drafts = bodySignalDraftsFromEntries(bodySignalEntries, bodySignalPreferences)
  for (const [id, draft] of Object.entries(drafts)) form[`signal:${id}`] = draft
  return form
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

import {
  bodyWeightUnitSymbol,
  formatBodyWeight,
  normalizeBodyWeightUnit,
  weightFromKg,
} from '@/body-signals/body-weight'
import type { CustomBodySignal } from '@/body-signals/custom-signal-store'
import type { BodySignalEntry } from '@/body-signals/signal-entries'
import {
  customBodySignalSnapshotForValue,
  customBodySignalValueSnapshot,
} from '@/body-signals/signal-levels'
import type { BodySignalPreference } from '@/body-signals/signal-preferences'
import type { CheckInSymptoms } from '@/check-in/check-in-symptoms'
import { moodLabel } from '@/check-in/moods'
import { FATIGUE_LABEL, FEVER_LABEL, JOINT_LABEL } from '@/timeline/day-texts'
import { t } from '@/ui/locale'

/** A name and its value; null where nothing was recorded. */
export type AnsweredRow = readonly [name: string, value: string | null]

const yesOrNo = (value: boolean) => t(value ? 'timeline.yes' : 'timeline.no')

/** What was recorded of a signal of the person's own, in the words of that day; null where nothing was. */
export function customSignalValueLabel(
  signal: CustomBodySignal,
  value: string | boolean | null | undefined,
  snapshots: CheckInSymptoms['customSignalSnapshots'],
) {
  if (typeof value === 'boolean') return yesOrNo(value)
  const meaning =
    customBodySignalSnapshotForValue(snapshots, signal.id, value) ??
    customBodySignalValueSnapshot(signal, value)
  return meaning?.label ?? value ?? null
}

export function presetSignalValueLabel(
  { signalId, value }: BodySignalEntry,
  preference: BodySignalPreference | undefined,
) {
  const { signal, config } = preference ?? {}
  const fieldOf = (key: string) => signal?.fields?.find((field) => field.key === key)
  if (value.kind === 'scale') {
    return signal?.options?.find((option) => option.value === value.value)?.label ?? value.value
  }
  if (value.kind === 'multi') {
    return value.values.map((key) => fieldOf(key)?.label ?? key).join(' · ') || yesOrNo(false)
  }
  const texts = Object.entries(value.values).map(([key, number]) => {
    if (signalId === 'weight' && key === 'weight') {
      const unit = normalizeBodyWeightUnit(config?.weightUnit)
      return `${formatBodyWeight(weightFromKg(number, unit))} ${bodyWeightUnitSymbol(unit)}`
    }
    const field = fieldOf(key)
    return [field?.label ?? key, number, field?.unit].filter((part) => part !== undefined).join(' ')
  })
  return texts.join(' · ')
}

/** The name and the value of each entry. */
export function presetSignalRows(
  entries: readonly BodySignalEntry[],
  preferences: readonly BodySignalPreference[],
) {
  return entries.map((entry) => {
    const preference = preferences.find(({ signal }) => signal.id === entry.signalId)
    const value = presetSignalValueLabel(entry, preference)
    const name = preference?.signal.name ?? entry.signalId
    return [name, entry.note ? `${value} · ${entry.note}` : value] as const
  })
}

/** The name of each signal of the person's own, and what was recorded of it that day. */
export function customSignalRows(
  signals: readonly CustomBodySignal[],
  { custom, customSignalSnapshots }: CheckInSymptoms,
) {
  return signals.map((signal): AnsweredRow => {
    const value = custom?.[signal.id]
    return [signal.name, customSignalValueLabel(signal, value, customSignalSnapshots)]
  })
}

/** What every check-in asks, and the day's answers. */
export function symptomRows(symptoms: CheckInSymptoms): AnsweredRow[] {
  const { mood, fatigue, jointDiscomfort: joints, fever } = symptoms
  const answer = (value: boolean | undefined) =>
    typeof value === 'boolean' ? yesOrNo(value) : null
  return [
    [t('timeline.fatigue'), (fatigue && FATIGUE_LABEL[fatigue]) ?? null],
    [t('timeline.mood'), mood ? moodLabel(mood) : null],
    [t('timeline.joints'), (joints && JOINT_LABEL[joints]) ?? null],
    [t('timeline.rash'), answer(symptoms.rash)],
    [t('timeline.fever'), (fever && FEVER_LABEL[fever]) ?? null],
    [t('timeline.ulcer'), answer(symptoms.mouthUlcer)],
    [t('timeline.urine'), answer(symptoms.foamyOrBloodyUrine)],
  ]
}

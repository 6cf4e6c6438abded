import type { CustomBodySignal } from '@/body-signals/custom-signal-store'
import {
  customBodySignalSnapshotForValue,
  customBodySignalValueSnapshot,
} from '@/body-signals/signal-levels'
import type { CheckInSymptoms } from '@/check-in/check-in-symptoms'
import { isMoodValue, moodLabel } from '@/check-in/moods'
import { effectsWithoutMedicine } from '@/check-in/side-effect-changes'
import {
  getMedicationSideEffectCheckInAssociations,
  type MedicationSideEffectAssociation,
} from '@/medications/side-effects/side-effect-selection'
import { isRecord } from '@/store/stored-json'

/** One answer of a check-in, in words that need no app to be understood. */
export interface SummarySignalEntry {
  signalId: string
  displayName: string
  kind: 'builtin' | 'mood' | 'temperature' | 'custom' | 'medication_side_effect'
  valueCode: string
  valueText: string
  relatedMedicationNames?: string[]
}

const YES_OR_NO = { true: '有', false: '无' }

/** The questions of the check-in. `isNoteworthy` tells which answers may come from a medicine. */
export const SUMMARY_BUILTIN_SIGNALS = [
  {
    id: 'fatigue',
    displayName: '疲劳',
    labels: {
      good: '精力充足',
      slightly_tired: '有点累',
      quite_tired: '比较累',
      need_rest: '需要休息',
    },
    isNoteworthy: (value: unknown) => value !== 'good',
  },
  {
    id: 'sleep',
    displayName: '睡眠',
    labels: { restful: '睡得很好', okay: '还可以', restless: '睡得有点浅', poor: '没睡好' },
    isNoteworthy: (value: unknown) => value === 'restless' || value === 'poor',
  },
  {
    id: 'jointDiscomfort',
    displayName: '关节不适',
    labels: { none: '无', mild: '轻微', moderate: '中等', obvious: '明显' },
    isNoteworthy: (value: unknown) => value !== 'none',
  },
  { id: 'rash', displayName: '皮疹', labels: YES_OR_NO, isNoteworthy: isTrue },
  {
    id: 'fever',
    displayName: '发热记录',
    labels: { normal: '正常', low_fever: '低热', high_fever: '高热' },
    isNoteworthy: (value: unknown) => value !== 'normal',
  },
  { id: 'mouthUlcer', displayName: '口腔溃疡', labels: YES_OR_NO, isNoteworthy: isTrue },
  { id: 'foamyOrBloodyUrine', displayName: '泡沫尿/血尿', labels: YES_OR_NO, isNoteworthy: isTrue },
] as const

function isTrue(value: unknown) {
  return value === true
}

const isAnswer = (value: unknown) => typeof value === 'string' || typeof value === 'boolean'

export function buildSummarySignalEntries(
  symptoms: CheckInSymptoms,
  customSignals: readonly CustomBodySignal[],
  medicationNames: readonly string[],
): SummarySignalEntry[] {
  if (!isRecord(symptoms)) return []
  const { mood, temperatureCelsius } = symptoms
  const entries = SUMMARY_BUILTIN_SIGNALS.flatMap(({ id }) => readBuiltin(symptoms, id) ?? [])
  if (isMoodValue(mood)) {
    entries.push({
      signalId: 'mood',
      displayName: '心情',
      kind: 'mood',
      valueCode: mood,
      valueText: moodLabel(mood),
    })
  }
  if (Number.isFinite(temperatureCelsius)) {
    entries.push({
      signalId: 'temperatureCelsius',
      displayName: '实测体温',
      kind: 'temperature',
      valueCode: String(temperatureCelsius),
      valueText: `${temperatureCelsius}°C`,
    })
  }
  return [
    ...entries,
    ...customSignals.flatMap((signal) => readCustom(symptoms, signal) ?? []),
    ...readSideEffects(symptoms, medicationNames),
  ]
}

function readBuiltin(symptoms: CheckInSymptoms, signalId: string): SummarySignalEntry | null {
  const signal = SUMMARY_BUILTIN_SIGNALS.find(({ id }) => id === signalId)
  const value = signal && symptoms[signal.id]
  if (!signal || !isAnswer(value)) return null
  const valueCode = String(value)
  const labels: Partial<Record<string, string>> = signal.labels
  return {
    signalId,
    displayName: signal.displayName,
    kind: 'builtin',
    valueCode,
    valueText: labels[valueCode] ?? valueCode,
  }
}

function readCustom(
  { custom, customSignalSnapshots }: CheckInSymptoms,
  signal: CustomBodySignal,
): SummarySignalEntry | null {
  const value = isRecord(custom) ? custom[signal.id] : undefined
  if (!isAnswer(value)) return null
  const snapshot =
    customBodySignalSnapshotForValue(customSignalSnapshots, signal.id, value) ??
    customBodySignalValueSnapshot(signal, value)
  return {
    signalId: signal.id,
    displayName: signal.name,
    kind: 'custom',
    valueCode: String(value),
    valueText: snapshot?.label ?? String(value),
  }
}

function readSideEffects(
  symptoms: CheckInSymptoms,
  medicationNames: readonly string[],
): SummarySignalEntry[] {
  const { medicationSideEffectsByMedication: byMedication } = symptoms
  const associations = getMedicationSideEffectCheckInAssociations(medicationNames)
  const withoutMedicine = feltEffects(associations, effectsWithoutMedicine(symptoms), '')
  if (isRecord(byMedication)) {
    const byName = Object.entries(byMedication).flatMap(([name, effects]) =>
      feltEffects(getMedicationSideEffectCheckInAssociations([name]), effects, `${name}:`),
    )
    return [...byName, ...withoutMedicine]
  }
  const causes = new Map<string, Set<string>>()
  for (const { builtinSignalId, medicationNames: names } of associations) {
    const signal = SUMMARY_BUILTIN_SIGNALS.find(({ id }) => id === builtinSignalId)
    const value = signal && symptoms[signal.id]
    if (!signal || !isAnswer(value) || !signal.isNoteworthy(value)) continue
    const known = causes.get(signal.id) ?? new Set()
    causes.set(signal.id, known)
    for (const name of names) known.add(name)
  }
  return [
    ...withoutMedicine,
    ...Array.from(causes, ([signalId, names]) => ({
      ...readBuiltin(symptoms, signalId)!,
      signalId: `medication-side-effect:builtin:${signalId}`,
      kind: 'medication_side_effect' as const,
      relatedMedicationNames: [...names],
    })),
  ]
}

function feltEffects(
  associations: readonly MedicationSideEffectAssociation[],
  effects: unknown,
  prefix: string,
): SummarySignalEntry[] {
  if (!Array.isArray(effects)) return []
  return associations
    .filter(({ builtinSignalId, effect }) => !builtinSignalId && effects.includes(effect))
    .map(({ effect, medicationNames }) => ({
      signalId: `medication-side-effect:${prefix}${effect}`,
      displayName: effect,
      kind: 'medication_side_effect',
      valueCode: 'recorded',
      valueText: '有记录',
      relatedMedicationNames: medicationNames,
    }))
}

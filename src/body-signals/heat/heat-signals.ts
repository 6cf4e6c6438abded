import type { CustomBodySignal } from '@/body-signals/custom-signal-store'
import type { BodySignalEntry } from '@/body-signals/signal-entries'
import {
  customBodySignalSnapshotForValue,
  customBodySignalValueSnapshot,
  SIGNAL_HEAT,
  signalHeatLevel,
} from '@/body-signals/signal-levels'
import type { BodySignalPreference } from '@/body-signals/signal-preferences'
import type { CheckInSymptoms } from '@/check-in/check-in-symptoms'
import { MOOD_HEAT_CELL, MOOD_LABEL } from '@/check-in/moods'
import { FATIGUE_LABEL, FEVER_LABEL, JOINT_LABEL, SLEEP_LABEL } from '@/timeline/day-texts'
import { t, type TextKey, textsByName } from '@/ui/locale'

/** A day of the timeline, as far as the signals read it. */
export interface SignalDay {
  date: string
  daily?: { symptoms: CheckInSymptoms }
}

export interface HeatLegendItem {
  level: number
  label: string
  color?: string
}

/** One signal through the years. What is not in the maps was not recorded. */
export interface HeatmapSignal {
  id: string
  title: string
  levelsByDate: Map<string, number>
  /** What the levels were called on their days. */
  labelsByDate: Map<string, string>
  /** Where days have colours of their own, as moods do. */
  colorsByDate?: Map<string, string>
  lastLog: { date: string; label: string } | null
  legendItems: HeatLegendItem[]
}

const YES_OR_NO = textsByName({ false: 'timeline.no', true: 'timeline.yes' })

interface BuiltinSignal {
  id: string
  /** Where the preset has another id than the card. */
  presetId?: string
  titleKey: TextKey
  symptom: keyof CheckInSymptoms
  /** What each answer is called, from the best to the worst. */
  labels: Readonly<Record<string, string>>
  colors?: Readonly<Record<string, string>>
}

// oxfmt-ignore
const BUILTIN_SIGNAL_DEFINITIONS: readonly BuiltinSignal[] = [
  { id: 'fatigue', titleKey: 'timeline.fatigue', symptom: 'fatigue', labels: FATIGUE_LABEL },
  { id: 'sleep', titleKey: 'timeline.sleep', symptom: 'sleep', labels: SLEEP_LABEL },
  { id: 'mood', titleKey: 'timeline.mood', symptom: 'mood', labels: MOOD_LABEL, colors: MOOD_HEAT_CELL },
  { id: 'joints', presetId: 'joint_discomfort', titleKey: 'timeline.joints', symptom: 'jointDiscomfort', labels: JOINT_LABEL },
  { id: 'rash', titleKey: 'timeline.rash', symptom: 'rash', labels: YES_OR_NO },
  { id: 'fever', titleKey: 'timeline.fever', symptom: 'fever', labels: FEVER_LABEL },
  { id: 'ulcer', presetId: 'mouth_ulcer', titleKey: 'timeline.ulcer', symptom: 'mouthUlcer', labels: YES_OR_NO },
  { id: 'urine', titleKey: 'timeline.urine', symptom: 'foamyOrBloodyUrine', labels: YES_OR_NO },
]

interface HeatData {
  entries: readonly SignalDay[]
  customSignals: readonly CustomBodySignal[]
  presetPreferences: readonly BodySignalPreference[]
  presetEntries: readonly BodySignalEntry[]
}

/** The cards in their order: presets with levels, what the check-in always asks, the person's own signals. */
export function buildVisibleBodySignals({
  entries,
  customSignals,
  presetPreferences,
  presetEntries,
}: HeatData): HeatmapSignal[] {
  const isActive = new Map(presetPreferences.map(({ signal, isActive }) => [signal.id, isActive]))
  const isShown = ({ id, levelsByDate }: HeatmapSignal) => {
    const definition = BUILTIN_SIGNAL_DEFINITIONS.find((builtin) => builtin.id === id)
    return levelsByDate.size > 0 || isActive.get(definition?.presetId ?? id) !== false
  }
  const fromCheckIns = buildBodySignals(entries, customSignals)
  const builtinCount = BUILTIN_SIGNAL_DEFINITIONS.length
  return [
    ...buildPresetScales(presetPreferences, presetEntries),
    ...fromCheckIns.slice(0, builtinCount).filter(isShown),
    ...fromCheckIns.slice(builtinCount),
  ]
}

/** What the check-ins say: the eight built-in signals, then those of the person's own. */
export function buildBodySignals(
  entries: readonly SignalDay[],
  customSignals: readonly CustomBodySignal[] = [],
): HeatmapSignal[] {
  const builtin = BUILTIN_SIGNAL_DEFINITIONS.map(recordBuiltin)
  const own = customSignals.map(recordOwn)
  for (const { date, daily } of entries) {
    if (!daily) continue
    for (const { record } of builtin) record(date, daily.symptoms)
    if (!daily.symptoms.custom) continue
    for (const { record } of own) record(date, daily.symptoms)
  }
  for (const { signal } of own) signal.legendItems.sort((a, b) => a.level - b.level)
  return [...builtin, ...own].map(({ signal }) => signal)
}

function recordBuiltin({ id, titleKey, symptom, labels, colors }: BuiltinSignal) {
  const answers = Object.keys(labels)
  const legendItems = answers.map((answer, position) => ({
    level: signalHeatLevel(position, answers.length),
    label: labels[answer]!,
    ...(colors && { color: colors[answer]! }),
  }))
  const byAnswer = new Map(answers.map((answer, position) => [answer, legendItems[position]!]))
  const signal = createSignal(id, t<TextKey>(titleKey), legendItems)
  return {
    signal,
    record(date: string, symptoms: CheckInSymptoms) {
      const item = byAnswer.get(String(symptoms[symptom]))
      if (item) recordDay(signal, date, item)
    },
  }
}

function recordOwn(own: CustomBodySignal) {
  const legendItems: HeatLegendItem[] = []
  const addToLegend = ({ level, label }: HeatLegendItem) => {
    if (!legendItems.some((item) => item.level === level && item.label === label))
      legendItems.push({ level, label })
  }
  own.options.forEach(({ label }, position) => {
    addToLegend({ level: signalHeatLevel(position, own.options.length), label })
  })
  const signal = createSignal(own.id, own.name, legendItems)
  return {
    signal,
    /** A day keeps the words and the colour that its level had then. */
    record(date: string, { custom, customSignalSnapshots }: CheckInSymptoms) {
      const value = custom?.[own.id]
      if (value === undefined) return
      const meaning =
        customBodySignalSnapshotForValue(customSignalSnapshots, own.id, value) ??
        customBodySignalValueSnapshot(own, value)
      if (!meaning) return
      const item = { level: meaning.heatLevel, label: meaning.label }
      recordDay(signal, date, item)
      addToLegend(item)
    },
  }
}

function buildPresetScales(
  preferences: readonly BodySignalPreference[],
  entries: readonly BodySignalEntry[],
): HeatmapSignal[] {
  const entriesBySignal = new Map<string, BodySignalEntry[]>()
  for (const entry of entries) {
    const known = entriesBySignal.get(entry.signalId)
    if (known) known.push(entry)
    else entriesBySignal.set(entry.signalId, [entry])
  }
  return preferences.flatMap(({ signal: preset, isActive }) => {
    const recorded = entriesBySignal.get(preset.id) ?? []
    if (preset.kind !== 'scale' || !(isActive || recorded.length > 0)) return []
    const options = preset.options ?? []
    const byValue = new Map(
      options.map(({ value, label }, position) => [
        value,
        { level: signalHeatLevel(position, options.length), label },
      ]),
    )
    const signal = createSignal(preset.id, preset.name, [...byValue.values()])
    for (const { date, value } of recorded) {
      const item = value.kind === 'scale' ? byValue.get(value.value) : undefined
      if (item) recordDay(signal, date, item)
    }
    return [signal]
  })
}

function createSignal(id: string, title: string, legendItems: HeatLegendItem[]): HeatmapSignal {
  return {
    id,
    title,
    levelsByDate: new Map(),
    labelsByDate: new Map(),
    lastLog: null,
    legendItems,
  }
}

function recordDay(signal: HeatmapSignal, date: string, { level, label, color }: HeatLegendItem) {
  signal.levelsByDate.set(date, level)
  signal.labelsByDate.set(date, label)
  if (color) (signal.colorsByDate ??= new Map()).set(date, color)
  if (!signal.lastLog || date > signal.lastLog.date) signal.lastLog = { date, label }
}

/** From 1, the mildest, to 4; 0 where nothing is recorded and on the days to come. */
export function signalLevel({ levelsByDate }: HeatmapSignal, date: string, today: string) {
  return date > today ? 0 : (levelsByDate.get(date) ?? 0)
}

export function heatColorForDate({ colorsByDate }: HeatmapSignal, date: string, level: number) {
  return colorsByDate?.get(date) ?? SIGNAL_HEAT[level]!
}

export function signalStats(signal: HeatmapSignal, dates: readonly string[], today: string) {
  const stats = { recorded: 0, maxNoSignalRun: 0, persistent: 0 }
  let run = 0
  for (const date of dates) {
    const level = signalLevel(signal, date, today)
    if (level > 0) stats.recorded += 1
    if (level === 4) stats.persistent += 1
    run = level === 1 ? run + 1 : 0
    stats.maxNoSignalRun = Math.max(stats.maxNoSignalRun, run)
  }
  return stats
}

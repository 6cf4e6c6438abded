import type { SignalLevel } from '@/body-signals/preset-signals'
import type { CheckInSymptoms, CustomBodySignalSnapshot } from '@/check-in/check-in-symptoms'

export const MIN_CUSTOM_BODY_SIGNAL_LEVELS = 2
export const MAX_CUSTOM_BODY_SIGNAL_LEVELS = 4

export const CUSTOM_BODY_SIGNAL_LEVEL_VALUES = ['level_1', 'level_2', 'level_3', 'level_4'] as const

export const DEFAULT_CUSTOM_BODY_SIGNAL_OPTIONS: readonly SignalLevel[] = [
  '没出现',
  '偶尔',
  '频繁',
  '持续发作',
].map((label, position) => ({ value: customBodySignalLevelValue(position), label }))

/** By heat level: 0 is a day without a record, 4 the worst. */
export const SIGNAL_HEAT = ['#EDE8DE', '#B7DCC4', '#F1E4AE', '#DFA945', '#E08E72'] as const

export function customBodySignalLevelValue(position: number): string {
  return CUSTOM_BODY_SIGNAL_LEVEL_VALUES[position] ?? 'level_1'
}

/** The mildest level is always 1 and the worst always 4, however many stand between them. */
export function signalHeatLevel(position: number, optionCount: number): 1 | 2 | 3 | 4 {
  const count = clampLevelCount(optionCount)
  if (position <= 0) return 1
  if (position >= count - 1) return 4
  return count === 3 || position === 2 ? 3 : 2
}

export function signalHeatColor(position: number, optionCount: number) {
  return SIGNAL_HEAT[signalHeatLevel(position, optionCount)]
}

/** Two to four levels. A level's value follows from its place alone; a blank label gets the usual one. */
export function normalizeSignalLevels(options: unknown): SignalLevel[] {
  const given: readonly unknown[] = Array.isArray(options) ? options : []
  const count = clampLevelCount(Array.isArray(options) ? given.length : Infinity)
  return DEFAULT_CUSTOM_BODY_SIGNAL_OPTIONS.slice(0, count).map(({ value, label }, position) => {
    const option = given[position] as { label?: unknown } | null | undefined
    const own = typeof option?.label === 'string' ? option.label.trim() : ''
    return { value, label: own || label }
  })
}

/** What the recorded value means by the signal's present levels. */
export function customBodySignalValueSnapshot(
  { options }: { options: readonly SignalLevel[] },
  value: string | boolean | null | undefined,
): CustomBodySignalSnapshot | undefined {
  const position = options.findIndex((option) => option.value === value)
  if (position < 0) return undefined
  const { value: level, label } = options[position]!
  return { value: level, label, heatLevel: signalHeatLevel(position, options.length) }
}

/** What the recorded value meant on its day, if that was kept. */
export function customBodySignalSnapshotForValue(
  snapshots: Readonly<Record<string, CustomBodySignalSnapshot>> | null | undefined,
  signalId: string,
  value: string | boolean | null | undefined,
): CustomBodySignalSnapshot | undefined {
  const snapshot = snapshots?.[signalId]
  if (!snapshot || value === undefined || value === null || snapshot.value !== value)
    return undefined
  const { label, heatLevel } = snapshot
  const isReadable =
    typeof label === 'string' && label.trim() !== '' && typeof heatLevel === 'number'
  return isReadable && heatLevel >= 1 && heatLevel <= 4 ? snapshot : undefined
}

/** The level that stands out where a day is edited: the one with the day's words, if the signal still has it. */
export function presentLevel(
  { id, options }: { id: string; options: readonly SignalLevel[] },
  { custom, customSignalSnapshots }: CheckInSymptoms,
) {
  const value = custom?.[id]
  const meaning = customBodySignalSnapshotForValue(customSignalSnapshots, id, value)
  return meaning ? options.find(({ label }) => label === meaning.label)?.value : value
}

function clampLevelCount(count: number) {
  return Math.min(MAX_CUSTOM_BODY_SIGNAL_LEVELS, Math.max(MIN_CUSTOM_BODY_SIGNAL_LEVELS, count))
}

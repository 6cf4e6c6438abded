import type { CheckInSymptoms } from '@/check-in/check-in-symptoms'
import { isSameJson } from '@/store/record-patch'

/** In these each signal and each medicine was answered for itself. */
const ANSWERS_BY_NAME = [
  'custom',
  'customSignalSnapshots',
  'medicationSideEffectsByMedication',
] as const

/** What the person changed since the base, laid over what the day holds by now. */
export function mergeSymptoms(
  base: CheckInSymptoms,
  current: CheckInSymptoms,
  edited: CheckInSymptoms,
): CheckInSymptoms {
  const merged: CheckInSymptoms = mergeByKey(base, current, edited)
  for (const key of ANSWERS_BY_NAME) {
    const answers = mergeByKey(base[key] ?? {}, current[key] ?? {}, edited[key] ?? {})
    if (Object.keys(answers).length > 0) merged[key] = answers as never
    else delete merged[key]
  }

  const [before, now, after] = [base, current, edited].map(({ medicationSideEffects = [] }) =>
    Object.fromEntries(medicationSideEffects.map((effect) => [effect, effect])),
  )
  const effects = new Set([
    ...Object.values(mergeByKey(before!, now!, after!)),
    ...Object.values(merged.medicationSideEffectsByMedication ?? {}).flat(),
  ])
  if (effects.size > 0) merged.medicationSideEffects = [...effects]
  else delete merged.medicationSideEffects
  return merged
}

function mergeByKey<Values extends object>(base: Values, current: Values, edited: Values): Values {
  const [before, merged, after] = [base, current, edited].map(
    (values) => new Map(Object.entries(values)),
  ) as [Map<string, unknown>, Map<string, unknown>, Map<string, unknown>]
  for (const key of new Set([...before.keys(), ...after.keys()])) {
    const value = after.get(key)
    if (isSameJson(before.get(key), value)) continue
    if (value === undefined) merged.delete(key)
    else merged.set(key, value)
  }
  return Object.fromEntries(merged) as Values
}

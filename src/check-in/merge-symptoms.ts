import type { CheckInSymptoms } from '@/check-in/check-in-symptoms'
import { mergeMembers } from '@/store/merge-edits'
import { isSameJson } from '@/store/record-patch'

/** In these each signal was answered for itself. */
const ANSWERS_BY_SIGNAL = ['custom', 'customSignalSnapshots'] as const

/** What the person changed since the base, laid over what the day holds by now. */
export function mergeSymptoms(
  base: CheckInSymptoms,
  current: CheckInSymptoms,
  edited: CheckInSymptoms,
): CheckInSymptoms {
  const merged: CheckInSymptoms = mergeByKey(base, current, edited)
  for (const key of ANSWERS_BY_SIGNAL) {
    const answers = mergeByKey(base[key] ?? {}, current[key] ?? {}, edited[key] ?? {})
    if (Object.keys(answers).length > 0) merged[key] = answers as never
    else delete merged[key]
  }

  const byMedication = mergeEffectsByMedication(base, current, edited)
  if (byMedication.length > 0)
    merged.medicationSideEffectsByMedication = Object.fromEntries(byMedication)
  else delete merged.medicationSideEffectsByMedication

  const [before, now, after] = [base, current, edited].map(({ medicationSideEffects = [] }) =>
    Object.fromEntries(medicationSideEffects.map((effect) => [effect, effect])),
  )
  const effects = new Set([
    ...Object.values(mergeByKey(before!, now!, after!)),
    ...byMedication.flatMap(([, felt]) => felt),
  ])
  if (effects.size > 0) merged.medicationSideEffects = [...effects]
  else delete merged.medicationSideEffects
  return merged
}

/** Of one medicine, too, two phones may each have noted an effect. */
function mergeEffectsByMedication(...days: CheckInSymptoms[]) {
  const selections = days.map((day) => day.medicationSideEffectsByMedication ?? {})
  const names = new Set(selections.flatMap((selection) => Object.keys(selection)))
  return [...names].flatMap((name): [string, string[]][] => {
    const [before, now, after] = selections.map(({ [name]: felt }) =>
      // A stored day may hold anything there.
      Array.isArray(felt) ? felt : [],
    ) as [string[], string[], string[]]
    const felt = mergeMembers(before, now, after) as string[]
    return felt.length > 0 ? [[name, felt]] : []
  })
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

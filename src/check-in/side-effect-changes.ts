import type { CheckInSymptoms } from '@/check-in/check-in-symptoms'
import {
  flattenMedicationSideEffectSelection,
  type MedicationSideEffectSelection,
} from '@/medications/side-effects/side-effect-selection'
import { isRecord } from '@/store/stored-json'

/**
 * The day's answers after the person changed the side effects that they saw from `before` to `after`. Others
 * stay: those of medicines that were not shown, and those that older days name without a medicine.
 */
export function withSideEffects(
  symptoms: CheckInSymptoms,
  before: MedicationSideEffectSelection,
  after: MedicationSideEffectSelection,
): CheckInSymptoms {
  const {
    medicationSideEffects: listed = [],
    medicationSideEffectsByMedication: stored = {},
    ...others
  } = symptoms
  const unseen = Object.entries(stored).filter(([name]) => !(name in before))
  const byMedication = Object.fromEntries(
    [...unseen, ...Object.entries(after)].filter(([, effects]) => effects.length > 0),
  )
  const chosen = flattenMedicationSideEffectSelection(byMedication)
  const removed = flattenMedicationSideEffectSelection(before).filter(
    (effect) => !chosen.includes(effect),
  )
  const all = [...new Set([...listed, ...chosen])].filter((effect) => !removed.includes(effect))
  return {
    ...others,
    ...(all.length > 0 && { medicationSideEffects: all }),
    ...(chosen.length > 0 && { medicationSideEffectsByMedication: byMedication }),
  }
}

/** What older days name without a medicine. A day can hold both. */
export function effectsWithoutMedicine({
  medicationSideEffects: listed,
  medicationSideEffectsByMedication: byMedication,
}: CheckInSymptoms): string[] {
  const known = new Set(isRecord(byMedication) ? Object.values(byMedication).flat() : [])
  return Array.isArray(listed) ? listed.filter((effect) => !known.has(effect)) : []
}

/** The day's answers without this effect, whatever it was put down to. */
export function withoutSideEffect(symptoms: CheckInSymptoms, effect: string): CheckInSymptoms {
  const without = (effects: readonly string[] = []) => effects.filter((other) => other !== effect)
  const { medicationSideEffects: listed, medicationSideEffectsByMedication: stored } = symptoms
  const byMedication = Object.entries(stored ?? {})
    .map(([name, effects]) => [name, without(effects)] as const)
    .filter(([, effects]) => effects.length > 0)
  const all = without(listed)
  return {
    ...symptoms,
    medicationSideEffects: all.length > 0 ? all : undefined,
    medicationSideEffectsByMedication:
      byMedication.length > 0 ? Object.fromEntries(byMedication) : undefined,
  }
}

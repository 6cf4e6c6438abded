import type { CheckInSymptoms } from '@/check-in/check-in-symptoms'
import {
  flattenMedicationSideEffectSelection,
  type MedicationSideEffectSelection,
} from '@/medications/side-effects/side-effect-selection'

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

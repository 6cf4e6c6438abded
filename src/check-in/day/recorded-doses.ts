import type { CheckInMedication } from '@/check-in/check-in'
import { hasPreciseDoses } from '@/check-in/day/daily-record'

/** Ticks a dose of the day off, or takes the tick back. A slot without a dose has nothing to tick. */
export function toggleRecordedDose(medication: CheckInMedication, slot: number): CheckInMedication {
  if (!hasPreciseDoses(medication) || !((medication.doseAmounts[slot] ?? 0) > 0)) return medication
  const { doseAmounts, takenDoseIndices: before, doseNotes, ...others } = medication
  const taken = before.includes(slot)
    ? before.filter((other) => other !== slot)
    : [...before, slot].sort((a, b) => a - b)
  const notes = Object.entries(doseNotes ?? {}).filter(([noted]) => taken.includes(Number(noted)))
  const pills = taken.reduce((sum, index) => sum + (doseAmounts[index] ?? 0), 0)
  return {
    ...others,
    doseAmounts,
    takenDoseIndices: taken,
    takenDoses: taken.length,
    takenPills: Math.round(pills * 100) / 100,
    ...(notes.length > 0 && { doseNotes: Object.fromEntries(notes) }),
  }
}

/** For a day that tells only how much was taken. */
export function setRecordedTotal(medication: CheckInMedication, amount: number): CheckInMedication {
  if (!(amount >= 0 && amount <= 100)) throw new Error('INVALID_AMOUNT')
  return { ...medication, takenPills: amount }
}

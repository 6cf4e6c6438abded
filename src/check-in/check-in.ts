import type { CheckInSymptoms } from '@/check-in/check-in-symptoms'

/** What one day holds of medicines taken, of how the person felt, and their note. */
export interface CheckIn {
  id: string
  /** The person's own day, "YYYY-MM-DD". */
  date: string
  medications: CheckInMedication[]
  symptoms: CheckInSymptoms
  note: string | null
  createdAt: string
  updatedAt: string
}

/** A medicine as it was planned on that day, and what was taken of it. Older ones lack most of the plan. */
export interface CheckInMedication {
  medicationId: string
  name: string
  /** One for each daily slot, such as "08:00"; so are the amounts. */
  times?: string[]
  /** 0 is no dose in that slot on that day. */
  doseAmounts?: number[]
  unit?: string
  plannedPills?: number
  /** The slots that had a dose. */
  dosesPerDay?: number
  pillsPerTime?: number
  /** The slots that were ticked off, from 0. */
  takenDoseIndices?: number[]
  takenDoses?: number
  takenPills: number
  /** By the slot's number, such as where it was injected. */
  doseNotes?: Record<string, string>
  /** False for something taken without a plan. */
  hasPlan?: boolean
}

export type MedicationFrequency = 'daily' | 'weekly' | 'interval' | 'cycle'
export type MedicationShape = 'capsule' | 'round' | 'oblong' | 'syringe'

/** When a medicine is taken and how much of it: what a plan and the form that edits it have in common. */
export interface MedicationSchedule {
  /** A newer version of the app may have written another: such a plan counts as daily, but nobody is reminded of it. */
  freqMode: MedicationFrequency
  /** 0 = Monday to 6 = Sunday, in the order in which they were chosen. */
  weekdays: readonly number[]
  intervalDays: number | null
  cycleOn: number | null
  cycleOff: number | null
  startDate: string
  endDate: string | null
  /** One for each daily slot, such as "08:00". */
  times: readonly string[]
  /** One for each daily slot, in quarter steps. */
  doseAmounts: readonly number[]
  /** A row for each weekday with a dose for each slot; 0 is no dose. */
  dayDoses: readonly (readonly number[])[] | null
  pillsPerTime: number
}

interface MedicationDetails extends MedicationSchedule {
  name: string
  strength: string | null
  doseCount: number
  reminder: boolean
  colorKey: string
  shape: MedicationShape
  /** A dose that is ticked off asks for a note. */
  recordNoteEnabled: boolean
  stockTracking: boolean
  stock: number
  buyReminder: boolean
  buyLeadDays: number
}

export interface Medication extends MedicationDetails {
  id: string
  /** The day at whose start there was as much as the record says; `stock` is what is left today. */
  stockAsOfDate: string
  isActive: boolean
  sortOrder: number
  createdAt: string
  updatedAt: string
  /** The sum of today's weekday, also when the plan isn't due today. */
  plannedPills: number
  isActiveToday: boolean
  /** It has ended: nobody takes it any more. */
  isOver: boolean
}

/** What a person fills in. In a change of a plan, an absent field stays and null clears one that may be empty. */
export type MedicationInput = Partial<MedicationDetails>

import type { Medication, MedicationSchedule } from '@/medications/medication'

/** One tablet in the morning and one in the evening, every day since Friday, 1 March 2024. */
export const dailyPlan: MedicationSchedule = {
  freqMode: 'daily',
  weekdays: [0, 2, 4],
  intervalDays: null,
  cycleOn: null,
  cycleOff: null,
  startDate: '2024-03-01',
  endDate: null,
  times: ['08:00', '20:00'],
  doseAmounts: [1, 1],
  dayDoses: null,
  pillsPerTime: 1,
}

/** The same as a record that reminds of its doses, with more than enough in stock. */
export function planMedication(change: Partial<Medication> = {}): Medication {
  return {
    ...dailyPlan,
    id: 'plaquenil',
    name: 'Plaquenil',
    strength: null,
    doseCount: 2,
    reminder: true,
    colorKey: 'mint',
    shape: 'round',
    recordNoteEnabled: false,
    stockTracking: true,
    stock: 999,
    stockAsOfDate: '2024-03-01',
    buyReminder: true,
    buyLeadDays: 7,
    isActive: true,
    sortOrder: 0,
    createdAt: '',
    updatedAt: '',
    plannedPills: 2,
    isActiveToday: true,
    isOver: false,
    ...change,
  }
}

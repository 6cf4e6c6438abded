import type { MedicationSchedule } from '@/medications/medication'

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

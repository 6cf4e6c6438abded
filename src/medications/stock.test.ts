import { expect, test } from 'vitest'
import type { MedicationSchedule } from '@/medications/medication'
import { dailyPlan } from '@/medications/plan.fixture'
import { isMedActiveOnDate, totalDoseForDate } from '@/medications/schedule'
import {
  calculateMedicationStockEstimate,
  calculateMedicationStockOnDate,
  normalizeMedicationStock,
} from '@/medications/stock'
import { addDays } from '@/store/calendar-days'
import { localISODate } from '@/store/ids-and-times'

const monday = '2024-03-04'

const plans: [string, Partial<MedicationSchedule>][] = [
  ['daily', {}],
  ['weekly', { freqMode: 'weekly' }],
  [
    'weekly with a table',
    { freqMode: 'weekly', dayDoses: [[1, 0], [5, 5], [2, 0.25], [], [0, 0]] },
  ],
  ['interval', { freqMode: 'interval', intervalDays: 3 }],
  ['cycle', { freqMode: 'cycle', cycleOn: 5, cycleOff: 2 }],
  ['begins later', { startDate: '2024-03-20', freqMode: 'interval' }],
  ['ends', { endDate: '2024-03-20' }],
]
test.each(plans)('%s: the stock falls by the doses of each day that has passed', (_, change) => {
  const plan = { ...dailyPlan, ...change }
  let left = 50
  for (let day = 0; day < 60; day += 1) {
    const onDate = addDays(monday, day)
    const counted = { ...plan, stock: 50, stockAsOfDate: monday }
    expect([onDate, calculateMedicationStockOnDate(counted, onDate)]).toEqual([
      onDate,
      Math.max(0, left),
    ])
    if (isMedActiveOnDate(plan, onDate)) left -= totalDoseForDate(plan, onDate)
  }
})

test('a stock is a number of quarters up to 999; before the day it was counted, it is what was counted', () => {
  expect([12.75, 12.8, -3, 5000, 'many', undefined].map(normalizeMedicationStock)).toEqual([
    12.75, 12.75, 0, 999, 30, 30,
  ])
  const counted = { ...dailyPlan, stock: 12.75, stockAsOfDate: monday }
  expect(calculateMedicationStockOnDate(counted, '2024-03-01')).toBe(12.75)
  const uncounted = { ...counted, stockAsOfDate: null }
  expect(calculateMedicationStockOnDate(uncounted, '2024-04-01')).toBe(12.75)
})

function estimate(change: Partial<Parameters<typeof calculateMedicationStockEstimate>[0]>) {
  const today = new Date(`${monday}T10:00:00`)
  const plan = { ...dailyPlan, stock: 30, buyReminder: true, buyLeadDays: 7, today, ...change }
  const result = calculateMedicationStockEstimate(plan)
  const { daysLeft, runoutDate, buyDate, lowStock, perDayLabel, emptyReason } = result
  const dates = [runoutDate, buyDate].map((date) => date && localISODate(date))
  return [daysLeft, ...dates, lowStock, perDayLabel, emptyReason]
}

test('the run-out day is the first that the stock does not cover, and the day to buy lies before it', () => {
  const runsOut = [15, '2024-03-19', '2024-03-12', false, '2', null]
  expect(estimate({})).toEqual(runsOut)
  expect(estimate({ stock: 29.9999 })).toEqual(runsOut)
  expect(estimate({ stock: 29.75 })).toEqual([14, '2024-03-18', '2024-03-11', false, '2', null])
  expect(estimate({ stock: 10 })).toEqual([5, '2024-03-09', monday, true, '2', null])
  expect(estimate({ stock: 10, buyReminder: false })[3]).toBe(false)
  const weekly = { freqMode: 'weekly', stock: 3, times: ['08:00'], doseAmounts: [1] } as const
  expect(estimate(weekly)).toEqual([7, '2024-03-11', monday, true, '0.43', null])
  expect(estimate({ startDate: '2024-03-14' })[0]).toBe(25)
})

test('a stock that lasts for decades has its day too', () => {
  const rare = { stock: 999, times: ['08:00'], doseAmounts: [0.25], startDate: monday }
  expect(estimate({ ...rare, freqMode: 'interval' })[0]).toBe(999 / 0.125)
  expect(estimate({ ...rare, freqMode: 'interval', intervalDays: 1e9 })[0]).toBe(36_600)
})

test('it is told why there is no run-out day', () => {
  const dayDoses = Array(7).fill([0, 0])
  const reasons = [
    { stock: 0 },
    { endDate: '2024-03-18' },
    { endDate: '2024-02-01' },
    { freqMode: 'weekly', weekdays: [] },
    { freqMode: 'weekly', dayDoses },
  ] as const
  expect(reasons.map((change) => estimate(change).at(-1))).toEqual([
    'stock',
    'course_complete',
    'course_complete',
    'schedule',
    'schedule',
  ])
  expect(estimate({ endDate: '2024-03-19' })[0]).toBe(15)
})

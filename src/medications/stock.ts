import { doseFor, readWholeNumber, totalDoseAmount } from '@/medications/doses'
import type { MedicationSchedule } from '@/medications/medication'
import { isInRhythm, rhythmOf } from '@/medications/schedule'
import { clock } from '@/platform/clock'
import { dateOfDay, dayNumber, localMoment, weekdayOfDay } from '@/store/calendar-days'
import { localISODate } from '@/store/ids-and-times'

export const DEFAULT_MEDICATION_STOCK = 30
export const DEFAULT_BUY_LEAD_DAYS = 7

const mostStock = 999
/** A stock that lacks less than this for a day still covers it. */
const tolerance = 0.0001
/** Nobody waits longer for a plan to repeat: an absurd interval must not keep the app busy. */
const longestPeriod = 36_600

export function normalizeMedicationStock(value: unknown) {
  const quarters = readWholeNumber(
    Number(value ?? DEFAULT_MEDICATION_STOCK) * 4,
    DEFAULT_MEDICATION_STOCK * 4,
    0,
    mostStock * 4,
  )
  return quarters / 4
}

export function normalizeBuyLeadDays(value: unknown) {
  return readWholeNumber(value, DEFAULT_BUY_LEAD_DAYS, 1, 30)
}

/** What a plan takes on each day from `firstDay` on, up to where its days begin to repeat. */
function readPeriod(plan: MedicationSchedule, firstDay: number): number[] {
  const slots = Math.max(
    ...[plan.times, plan.doseAmounts, ...(plan.dayDoses ?? [])].map((list) => list.length),
  )
  const byWeekday = Array.from({ length: 7 }, (_, weekday) =>
    totalDoseAmount(Array.from({ length: slots }, (_, slot) => doseFor(plan, weekday, slot))),
  )
  const { interval, on, off } = rhythmOf(plan)
  const weeks = plan.freqMode === 'interval' ? interval : plan.freqMode === 'cycle' ? on + off : 1
  const length = Math.min(longestPeriod, Math.max(1, weeks) * 7)
  return Array.from({ length }, (_, index) => {
    const day = firstDay + index
    return isInRhythm(plan, day) ? byWeekday[weekdayOfDay(day)]! : 0
  })
}

const sum = (numbers: readonly number[]) => numbers.reduce((total, number) => total + number, 0)

interface CountedStock extends MedicationSchedule {
  stock: number
  stockAsOfDate: string | null
  onDate: string
}

/** What is left at the start of a day of the stock that was there at the start of an earlier one. */
export function calculateMedicationStockOnDate(plan: CountedStock) {
  const { stockAsOfDate, startDate, endDate, onDate } = plan
  const stock = normalizeMedicationStock(plan.stock)
  if (!stockAsOfDate || onDate <= stockAsOfDate) return stock
  const firstDay = dayNumber(startDate > stockAsOfDate ? startDate : stockAsOfDate)
  const endDay = endDate && endDate < onDate ? dayNumber(endDate) + 1 : dayNumber(onDate)
  const days = endDay - firstDay
  if (!(days > 0)) return stock

  const period = readPeriod(plan, firstDay)
  const used =
    Math.floor(days / period.length) * sum(period) + sum(period.slice(0, days % period.length))
  return Math.max(0, Math.round((stock - used) * 100) / 100)
}

type Optional = 'startDate' | 'endDate' | 'dayDoses'

export interface MedicationStockInput
  extends Omit<MedicationSchedule, Optional>, Partial<Pick<MedicationSchedule, Optional>> {
  /** What is there now. */
  stock: number
  buyReminder: boolean
  buyLeadDays: number
  today?: Date
}

export interface MedicationStockEstimate {
  /** By calendar day, those without a dose included. */
  avgPerDay: number
  canEstimate: boolean
  daysLeft: number | null
  /** Local midnight of the first day that the stock doesn't cover. */
  runoutDate: Date | null
  /** Local midnight of the day to buy more, never before today. */
  buyDate: Date | null
  lowStock: boolean
  emptyReason: 'stock' | 'course_complete' | 'schedule' | null
  runoutDateLabel: string | null
  buyDateLabel: string | null
  perDayLabel: string | null
}

/** When a stock runs out, and when to buy more. */
export function calculateMedicationStockEstimate({
  stock,
  buyReminder,
  buyLeadDays,
  today = new Date(clock.now()),
  ...schedule
}: MedicationStockInput): MedicationStockEstimate {
  const todayDate = localISODate(today)
  const todayDay = dayNumber(todayDate)
  const plan = {
    endDate: null,
    dayDoses: null,
    ...schedule,
    startDate: schedule.startDate || todayDate,
  }
  const firstDay = Math.max(todayDay, dayNumber(plan.startDate))
  const period = readPeriod(plan, firstDay)
  const usedByPeriod = sum(period)

  const estimate: MedicationStockEstimate = {
    avgPerDay: usedByPeriod / period.length,
    canEstimate: false,
    daysLeft: null,
    runoutDate: null,
    buyDate: null,
    lowStock: false,
    emptyReason: null,
    runoutDateLabel: null,
    buyDateLabel: null,
    perDayLabel: null,
  }
  if (stock <= 0) return { ...estimate, emptyReason: 'stock' }
  if (usedByPeriod === 0) return { ...estimate, emptyReason: 'schedule' }
  const runoutDay = firstDay + countCoveredDays(stock, period, usedByPeriod)
  if (plan.endDate && runoutDay > dayNumber(plan.endDate))
    return { ...estimate, emptyReason: 'course_complete' }

  const daysLeft = runoutDay - todayDay
  const runoutDate = localMoment(dateOfDay(runoutDay))
  const buyDate = localMoment(dateOfDay(todayDay + Math.max(0, daysLeft - buyLeadDays)))
  return {
    ...estimate,
    canEstimate: true,
    daysLeft,
    runoutDate,
    buyDate,
    lowStock: buyReminder && daysLeft <= buyLeadDays,
    runoutDateLabel: writeMonthAndDay(runoutDate),
    buyDateLabel: writeMonthAndDay(buyDate),
    perDayLabel: String(Math.round(estimate.avgPerDay * 100) / 100),
  }
}

function countCoveredDays(stock: number, period: readonly number[], usedByPeriod: number) {
  const rounds = Math.floor((stock + tolerance) / usedByPeriod)
  let left = stock + tolerance - rounds * usedByPeriod
  return rounds * period.length + period.findIndex((used) => (left -= used) < 0)
}

const writeMonthAndDay = (date: Date) => `${date.getMonth() + 1}月${date.getDate()}日`

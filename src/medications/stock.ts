import { doseAmountsForWeekday, readWholeNumber, totalDoseAmount } from '@/medications/doses'
import type { MedicationSchedule } from '@/medications/medication'
import { readRhythm, rhythmOf } from '@/medications/schedule'
import { clock } from '@/platform/clock'
import { dateOfDay, dayNumber, localMoment, weekdayOfDay } from '@/store/calendar-days'
import { localISODate } from '@/store/ids-and-times'

export const DEFAULT_MEDICATION_STOCK = 30
export const DEFAULT_BUY_LEAD_DAYS = 7

const mostStock = 999
/** A stock that lacks less than this for a day still covers it. */
const tolerance = 0.0001
/** A hundred years. Nothing looks further ahead, so that an absurd interval keeps nobody waiting. */
const mostDays = 36_600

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

/** What a plan takes on a day if it has neither start nor end, and after how many days it begins to repeat. */
function readUse(plan: MedicationSchedule) {
  const { times, doseAmounts, dayDoses, pillsPerTime } = plan
  // A form may have more doses than times for a moment: they count too.
  const lists: (readonly unknown[])[] = [times, doseAmounts, ...(dayDoses ?? [])]
  const slots = lists.reduce((longest, list) => (list.length > longest.length ? list : longest))
  const doses = { doseAmounts, dayDoses, pillsPerTime, times: slots }
  const { interval, on, off } = rhythmOf(plan)
  const weeks = plan.freqMode === 'interval' ? interval : plan.freqMode === 'cycle' ? on + off : 1
  const isDue = readRhythm(plan)
  const byWeekday: number[] = []
  return {
    period: Math.min(mostDays, Math.max(1, weeks) * 7),
    takenOn(day: number): number {
      const weekday = weekdayOfDay(day)
      if (!isDue(day)) return 0
      return (byWeekday[weekday] ??= totalDoseAmount(doseAmountsForWeekday(doses, weekday)))
    },
  }
}

interface CountedStock extends MedicationSchedule {
  stock: number
  stockAsOfDate: string | null
}

/** What is left at the start of a day of the stock that was there at the start of an earlier one. */
export function calculateMedicationStockOnDate(plan: CountedStock, onDate: string) {
  const { stockAsOfDate, startDate, endDate } = plan
  const stock = normalizeMedicationStock(plan.stock)
  if (!stockAsOfDate || onDate <= stockAsOfDate) return stock
  const firstDay = dayNumber(startDate > stockAsOfDate ? startDate : stockAsOfDate)
  const endDay = endDate && endDate < onDate ? dayNumber(endDate) + 1 : dayNumber(onDate)
  const { period, takenOn } = readUse(plan)
  let left = stock
  // Each day of the first period stands for all that repeat it.
  for (let day = firstDay; day < Math.min(endDay, firstDay + period); day += 1)
    left -= takenOn(day) * Math.ceil((endDay - day) / period)
  return Math.max(0, Math.round(left * 100) / 100)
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
  const { period, takenOn } = readUse(plan)
  let takenByPeriod = 0
  for (let day = firstDay; day < firstDay + period; day += 1) takenByPeriod += takenOn(day)

  const estimate: MedicationStockEstimate = {
    avgPerDay: takenByPeriod / period,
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
  if (takenByPeriod === 0) return { ...estimate, emptyReason: 'schedule' }
  const wholePeriods = Math.floor((stock + tolerance) / takenByPeriod)
  let left = stock + tolerance - wholePeriods * takenByPeriod
  const lastDay = firstDay + mostDays
  let runoutDay = Math.min(lastDay, firstDay + wholePeriods * period)
  while (runoutDay < lastDay && (left -= takenOn(runoutDay)) >= 0) runoutDay += 1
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

const writeMonthAndDay = (date: Date) => `${date.getMonth() + 1}月${date.getDate()}日`

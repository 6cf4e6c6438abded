import { doseAmountsForWeekday, doseFor, totalDoseAmount } from '@/medications/doses'
import type { MedicationSchedule } from '@/medications/medication'
import { addDays, dayNumber, weekdayOfDay } from '@/store/calendar-days'
import { t, type TextKey } from '@/ui/locale'

type Rhythm = Pick<
  MedicationSchedule,
  'freqMode' | 'weekdays' | 'intervalDays' | 'cycleOn' | 'cycleOff' | 'startDate'
>

/** The numbers of a plan's rhythm, with those that count where none is stored. */
export function rhythmOf({ intervalDays, cycleOn, cycleOff }: Omit<Rhythm, 'startDate'>) {
  return { interval: intervalDays ?? 2, on: cycleOn ?? 21, off: cycleOff ?? 7 }
}

export function weekdayIndexForDate(date: string) {
  return weekdayOfDay(dayNumber(date))
}

export function isMedActiveOnDate(
  plan: Rhythm & Pick<MedicationSchedule, 'endDate'>,
  date: string,
): boolean {
  if (date < plan.startDate || (plan.endDate && date > plan.endDate)) return false
  return readRhythm(plan)(dayNumber(date))
}

/** Whether its last day has passed. */
export function isPlanOver(
  { startDate, endDate }: Pick<MedicationSchedule, 'startDate' | 'endDate'>,
  date: string,
) {
  return endDate !== null && (endDate < date || endDate < startDate)
}

/** The slots of a plan in the order in which the day brings them: people add and change times in any order. */
export function slotsByTime(times: readonly string[] = []): number[] {
  return [...times.keys()].sort((a, b) => times[a]!.localeCompare(times[b]!))
}

/** The times at which something is taken: the weekdays may all have left one out. */
export function listUsedTimes(plan: Doses & Pick<MedicationSchedule, 'times' | 'weekdays'>) {
  const weekdays = plan.dayDoses ? plan.weekdays : [0]
  return slotsByTime(plan.times)
    .filter((slot) => weekdays.some((weekday) => doseFor(plan, weekday, slot) > 0))
    .map((slot) => plan.times[slot]!)
}

/** What is taken on each of its days, where these are alike. */
export function listUsedDoses(plan: Doses & Pick<MedicationSchedule, 'weekdays'>) {
  return doseAmountsForWeekday(plan, plan.weekdays[0] ?? 0).filter((amount) => amount > 0)
}

/** Tells of a day whether the plan would be due if it had neither start nor end. */
export function readRhythm(plan: Rhythm): (day: number) => boolean {
  const { freqMode, weekdays } = plan
  if (freqMode === 'weekly') return (day) => weekdays.includes(weekdayOfDay(day))
  if (freqMode !== 'interval' && freqMode !== 'cycle') return () => true
  const { interval, on, off } = rhythmOf(plan)
  const start = dayNumber(plan.startDate)
  return freqMode === 'interval'
    ? (day) => (day - start) % interval === 0
    : (day) => (day - start) % (on + off) < on
}

/** For so many days the next dose is looked for. */
const LONGEST_PAUSE_DAYS = 366

/** The days until the plan's next dose after the date; null where none is in sight. */
export function daysToNextDose(plan: MedicationSchedule, date: string): number | null {
  const from = date < plan.startDate ? dayNumber(plan.startDate) - dayNumber(date) : 1
  for (let days = from; days < from + LONGEST_PAUSE_DAYS; days += 1) {
    const day = addDays(date, days)
    if (isMedActiveOnDate(plan, day) && totalDoseForDate(plan, day) > 0) return days
  }
  return null
}

type Doses = Parameters<typeof doseAmountsForWeekday>[0]

/** The slots with a dose on that weekday, also when the plan isn't due on the date. */
export function activeDoseIndicesForDate(plan: Doses, date: string): number[] {
  const amounts = doseAmountsForWeekday(plan, weekdayIndexForDate(date))
  return [...amounts.keys()].filter((slot) => amounts[slot]! > 0)
}

/** The sum of that weekday, also when the plan isn't due on the date. */
export function totalDoseForDate(plan: Doses, date: string) {
  return totalDoseAmount(doseAmountsForWeekday(plan, weekdayIndexForDate(date)))
}

const weekdayNames: readonly TextKey[] = [
  'medications.weekdayMon',
  'medications.weekdayTue',
  'medications.weekdayWed',
  'medications.weekdayThu',
  'medications.weekdayFri',
  'medications.weekdaySat',
  'medications.weekdaySun',
]

/** How often a medicine is taken, in a few words. */
export function freqSummary(plan: Omit<Rhythm, 'startDate'>): string {
  const { interval, on, off } = rhythmOf(plan)
  if (plan.freqMode === 'interval') return t('medications.intervalSummary', { count: interval })
  if (plan.freqMode === 'cycle') return t('medications.cycleSummary', { on, off })
  if (plan.freqMode !== 'weekly' || new Set(plan.weekdays).size === 7)
    return t('medications.dailySummary')
  const days = plan.weekdays.map((weekday) => t<TextKey>(weekdayNames[weekday]!)).join('·')
  return t('medications.weekly', { days: days || '—' })
}

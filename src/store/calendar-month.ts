export interface CalendarMonth {
  year: number
  /** 0 for January. */
  month: number
}
export interface CalendarDay extends CalendarMonth {
  day: number
}

/** Reads "2026-03-05", or gives null. What its month or year lacks runs over into the next. */
export function readCalendarDay(text: string): CalendarDay | null {
  const [year, month, day] = text.split('-').map(Number)
  return year && month && day ? carryOver(year, month - 1, day) : null
}

function carryOver(year: number, month: number, day: number): CalendarDay {
  const date = new Date(Date.UTC(year, month, day))
  return { year: date.getUTCFullYear(), month: date.getUTCMonth(), day: date.getUTCDate() }
}

export function writeCalendarDay({ year, month, day }: CalendarDay): string {
  const twoDigits = (value: number) => String(value).padStart(2, '0')
  return `${year}-${twoDigits(month + 1)}-${twoDigits(day)}`
}

export function monthBeside({ year, month }: CalendarMonth, step: 1 | -1): CalendarMonth {
  return carryOver(year, month + step, 1)
}

export const countDays = ({ year, month }: CalendarMonth) => carryOver(year, month + 1, 0).day

/** How many days of a week that begins on Monday lie before the first of the month. */
export const countDaysBefore = ({ year, month }: CalendarMonth) =>
  (new Date(Date.UTC(year, month, 1)).getUTCDay() + 6) % 7

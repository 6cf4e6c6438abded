const dayMs = 24 * 60 * 60 * 1000

/**
 * The number of a calendar date, "YYYY-MM-DD", counted from 1970-01-01. Counted in UTC, where every day has
 * 24 hours: sums of days never slip at a change of the clock.
 */
export function dayNumber(date: string) {
  return Date.parse(date) / dayMs
}

export function dateOfDay(day: number) {
  return new Date(day * dayMs).toISOString().slice(0, 10)
}

export function addDays(date: string, days: number) {
  return dateOfDay(dayNumber(date) + days)
}

/** 0 = Monday to 6 = Sunday. */
export function weekdayOfDay(day: number) {
  // 1970-01-01 was a Thursday.
  return (((day + 3) % 7) + 7) % 7
}

/** The moment at which the device's clock shows this time, "HH:MM", on this date. */
export function localMoment(date: string, time = '00:00') {
  return new Date(`${date}T${time}:00`)
}

/** Written back, since engines also read a 30 February, and the phone's even a 13th month. */
export function isCalendarDate(value: unknown): value is string {
  const day = typeof value === 'string' ? dayNumber(value) : NaN
  return Number.isInteger(day) && dateOfDay(day) === value
}

/** Whether it is a time of day as the record writes it, "HH:MM". */
export function isTimeOfDay(value: unknown): value is string {
  return typeof value === 'string' && /^([01]\d|2[0-3]):[0-5]\d$/.test(value)
}

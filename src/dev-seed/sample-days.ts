import { clock } from '@/platform/clock'
import { localISODate } from '@/store/ids-and-times'

/** Steps of the calendar from noon, for days have 23 or 25 hours where clocks change. */
export function dateDaysAgo(daysAgo: number) {
  const date = new Date(clock.now())
  date.setHours(12, 0, 0, 0)
  date.setDate(date.getDate() - daysAgo)
  return localISODate(date)
}

import type { DateDialog } from '@/platform/date-dialog.types'

/** The days that the person will choose, and what they were asked. A test writes to it. */
export const pickedDays = {
  next: [] as (string | null)[],
  asked: [] as { shown: string; latest: string }[],
}

export const dateDialog: DateDialog = {
  async pickDay(shown, latest) {
    pickedDays.asked.push({ shown, latest })
    return pickedDays.next.shift() ?? null
  },
}

import { useSyncExternalStore } from 'react'
import { appState } from '@/platform/app-state'
import { clock } from '@/platform/clock'
import { addDays, localMoment } from '@/store/calendar-days'
import { todayISO } from '@/store/ids-and-times'

/** Tells when a new day has begun, until the returned function is called. */
export function subscribeNewDay(onNewDay: () => void) {
  let today = todayISO()
  let timer: ReturnType<typeof setTimeout>
  function look() {
    const hasBegun = todayISO() !== today
    today = todayISO()
    // Timers can be a little early.
    clearTimeout(timer)
    timer = setTimeout(look, localMoment(addDays(today, 1)).getTime() - clock.now())
    if (hasBegun) onNewDay()
  }
  look()
  // While the phone sleeps, timers stand still.
  const stopLooking = appState.subscribe(look)
  return () => {
    stopLooking()
    clearTimeout(timer)
  }
}

/** Today's date, also on a screen that stays open overnight. */
export const useCurrentDay = () => useSyncExternalStore(subscribeNewDay, todayISO)

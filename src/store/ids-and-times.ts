import { clock } from '@/platform/clock'
import { random } from '@/platform/random'

export function nowISO() {
  return new Date(clock.now()).toISOString()
}

/** The day of that moment as the person sees it, in the device's own time zone. */
export function localISODate(date: Date) {
  const digits = (part: number, length: number) => String(part).padStart(length, '0')
  return `${digits(date.getFullYear(), 4)}-${digits(date.getMonth() + 1, 2)}-${digits(date.getDate(), 2)}`
}

export function todayISO() {
  return localISODate(new Date(clock.now()))
}

let lastMs = 0
const endingsOfLastMs = new Set<string>()

/** An id that this device has not given before; ids sort roughly by the time they were made. */
export function newId() {
  // A clock that was set back would pass through the same milliseconds a second time.
  const ms = Math.max(clock.now(), lastMs)
  if (ms !== lastMs) endingsOfLastMs.clear()
  lastMs = ms

  let ending = random.fraction().toString(36).slice(2, 7)
  while (endingsOfLastMs.has(ending)) ending = nextEnding(ending)
  endingsOfLastMs.add(ending)
  return ms.toString(36) + ending
}

function nextEnding(ending: string) {
  return ((parseInt(ending || '0', 36) + 1) % 36 ** 5).toString(36)
}

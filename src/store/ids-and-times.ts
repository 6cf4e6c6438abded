import { clock } from '@/platform/clock'
import { random } from '@/platform/random'

export function nowISO() {
  return new Date(clock.now()).toISOString()
}

/** The day as the person sees it, in the device's own time zone. */
export function todayISO() {
  const now = new Date(clock.now())
  const digits = (part: number, length: number) => String(part).padStart(length, '0')
  return `${digits(now.getFullYear(), 4)}-${digits(now.getMonth() + 1, 2)}-${digits(now.getDate(), 2)}`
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

import { clock } from '@/platform/clock'

/** How long nothing may be asked of the service, from a moment on. */
export interface Wait {
  since: number
  forMs: number
}

/** Less than no time has passed where the person has set the clock back: then the wait is over. */
export function leftOf({ since, forMs }: Wait, now = clock.now()) {
  return now < since ? 0 : Math.max(0, since + forMs - now)
}

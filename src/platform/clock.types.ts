export interface Clock {
  /** Milliseconds since 1970-01-01 UTC, as the person has set the device. */
  now(): number
  /**
   * Milliseconds since some moment before the start: never goes back, whatever the person sets. It may stand
   * still while the phone sleeps.
   */
  elapsedMs(): number
}

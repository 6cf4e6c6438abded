const FIRST_MS = 10_000
const LONGEST_MS = 10 * 60_000

/** How long to wait before the service is asked again, which nobody could reach so many times: ever longer. */
export const askAgainAfterMs = (failures: number) =>
  Math.min(FIRST_MS * 3 ** (failures - 1), LONGEST_MS)

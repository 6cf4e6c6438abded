export const EMAIL_PATTERN = /^[^\s@]+@[^\s@]+\.[^\s@]+$/

/** The one form in which an address is sent and compared. */
export function normalizeEmailInput(text: string): string {
  return text.trim().toLowerCase()
}

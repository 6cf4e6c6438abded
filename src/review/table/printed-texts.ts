/** What the service read, or null where the paper says nothing: a blank, "null", "N/A" or a lone "-". */
export function notNull(text: string | null | undefined) {
  const trimmed = text?.trim() ?? ''
  return ['', 'null', 'n/a', '-'].includes(trimmed.toLowerCase()) ? null : trimmed
}

/** Whether a result holds words, in any of the languages that reports are printed in. */
export const usesTextResultTypography = (text: string) =>
  /[A-Za-z\u3400-\u9FFF\u3040-\u30FF\uAC00-\uD7AF]/.test(text)

/** A day as reports print it: 2024/3/5. A date without a time is that day in every time zone. */
export function formatDate(value: string | null | undefined) {
  if (!value) return '—'
  const calendarDate = /^(\d{4})-(\d{2})-(\d{2})$/.exec(value)
  if (calendarDate) return calendarDate.slice(1).map(Number).join('/')
  const date = new Date(value)
  return Number.isNaN(date.getTime())
    ? value
    : [date.getFullYear(), date.getMonth() + 1, date.getDate()].join('/')
}

export interface TimeOfDay {
  hour: number
  minute: number
}

/** Eight in the morning where the text is no time of day such as "08:30". */
export function parseMedicationTime(text: string): TimeOfDay {
  const [, hour, minute] = /^(\d\d):(\d\d)$/.exec(text) ?? []
  if (Number(hour) <= 23 && Number(minute) <= 59)
    return { hour: Number(hour), minute: Number(minute) }
  return { hour: 8, minute: 0 }
}

export function formatMedicationTime(hour: number, minute: number): string {
  return `${twoDigits(hour, 23)}:${twoDigits(minute, 59)}`
}

function twoDigits(value: number, most: number): string {
  const whole = Number.isFinite(value) ? Math.min(most, Math.max(0, Math.round(value))) : 0
  return String(whole).padStart(2, '0')
}

/** The row of a wheel that stands in its middle. */
export function medicationTimeIndexFromOffset(
  offset: number,
  rowCount: number,
  rowHeight: number,
): number {
  const row = Math.round(offset / rowHeight)
  if (!Number.isFinite(row) || rowHeight <= 0) return 0
  return Math.max(0, Math.min(rowCount - 1, row))
}

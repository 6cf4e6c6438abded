export interface NumberLimits {
  integer?: boolean
  min?: number
  max?: number
}

export const TEMPERATURE_LIMITS: NumberLimits = { min: 30, max: 45 }

/** The number that a person typed, with a point or a comma. An empty text is none; what can't be meant is NaN. */
export function readTypedNumber(
  text: string,
  { integer = false, min = 0, max = 100_000 }: NumberLimits = {},
): number | undefined {
  const typed = text.trim().replace(',', '.')
  if (!typed) return undefined
  const number = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i.test(typed) ? Number(typed) : NaN
  const isMeant = number >= min && number <= max && (!integer || Number.isInteger(number))
  return isMeant ? number : NaN
}

/** A dilution up to which a sample still reacted. */
export interface TiterResult {
  comparator: '<' | '>' | '<=' | '>=' | null
  numerator: number
  denominator: number
  normalizedRaw: string
}

const TITER = /^([<>≤≥])?\s*(\d+)\s*[:∶]\s*(\d+)$/
const COMPARATORS = { '<': '<', '>': '>', '≤': '<=', '≥': '>=' } as const

/** Reads a dilution such as "1:160". */
export function parseTiterResult(result: string | null | undefined): TiterResult | null {
  const [, sign, ...parts] = TITER.exec(result?.trim() ?? '') ?? []
  const [numerator = 0, denominator = 0] = parts.map(Number)
  if (Math.min(numerator, denominator) < 1 || Math.max(numerator, denominator) > 1e9) return null

  const comparator = sign ? COMPARATORS[sign as keyof typeof COMPARATORS] : null
  const normalizedRaw = `${comparator ?? ''}${numerator}:${denominator}`
  return { comparator, numerator, denominator, normalizedRaw }
}

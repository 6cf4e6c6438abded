/** Weights are stored in kilograms; the unit only says how they are typed and shown. */
export const BODY_WEIGHT_UNITS = ['jin', 'kg', 'lb'] as const

export type BodyWeightUnit = (typeof BODY_WEIGHT_UNITS)[number]

export const DEFAULT_BODY_WEIGHT_UNIT: BodyWeightUnit = 'kg'

const PER_KILOGRAM = { jin: 2, kg: 1, lb: 2.2046226218 }
const SYMBOLS = { jin: '斤', kg: 'kg', lb: 'lb' }

export function normalizeBodyWeightUnit(unit: unknown): BodyWeightUnit {
  return BODY_WEIGHT_UNITS.find((known) => known === unit) ?? DEFAULT_BODY_WEIGHT_UNIT
}

export function weightFromKg(kilograms: number, unit: BodyWeightUnit) {
  return kilograms * PER_KILOGRAM[unit]
}

export function weightToKg(weight: number, unit: BodyWeightUnit) {
  return Math.round((weight / PER_KILOGRAM[unit]) * 10_000) / 10_000
}

export function formatBodyWeight(weight: number) {
  return String(Math.round(weight * 100) / 100)
}

export function bodyWeightUnitSymbol(unit: BodyWeightUnit) {
  return SYMBOLS[unit]
}

import { comparableUnit } from '@/indicators/same-unit'

/** A value in `toUnit` is the value in `fromUnit` times `multiplier` plus `offset`. */
export interface UnitConversionRule {
  indicatorId: string
  fromUnit: string
  toUnit: string
  multiplier: number
  offset: number
  /** It may be applied without asking the person. */
  safeAutoConvert: boolean
}

/** 95 mg/dL are 0.95 g/L, and not the 0.9500000000000001 of binary numbers. */
export function convertUnit(
  value: number,
  { multiplier, offset = 0 }: { multiplier: number; offset?: number },
) {
  return Number((value * multiplier + offset).toPrecision(14))
}

export function invertConversion(rule: UnitConversionRule): UnitConversionRule {
  const { fromUnit, toUnit, multiplier, offset } = rule
  return {
    ...rule,
    fromUnit: toUnit,
    toUnit: fromUnit,
    multiplier: 1 / multiplier,
    offset: -offset / multiplier,
  }
}

export const BUILTIN_MASS_CONVERSION_DOMAIN = 'builtin:mass'
export const BUILTIN_ACTIVITY_PREFIX_CONVERSION_DOMAIN = 'builtin:activity-prefix'

const GRAMS = new Map([
  ['kg', 1000],
  ['g', 1],
  ['mg', 0.001],
  ['ug', 0.000001],
])

/** The conversion that holds whatever was measured, or null when there is none or none is needed. */
export function findLocalBuiltInUnitConversion(
  from: string | null | undefined,
  to: string | null | undefined,
): UnitConversionRule | null {
  const fromForm = comparableUnit(from)
  const toForm = comparableUnit(to)
  if (!fromForm || !toForm || fromForm === toForm) return null

  const rule = (indicatorId: string, multiplier: number): UnitConversionRule => ({
    indicatorId,
    fromUnit: from?.trim() || fromForm,
    toUnit: to?.trim() || toForm,
    multiplier,
    offset: 0,
    safeAutoConvert: true,
  })

  const fromGrams = GRAMS.get(fromForm)
  const toGrams = GRAMS.get(toForm)
  if (fromGrams && toGrams) return rule(BUILTIN_MASS_CONVERSION_DOMAIN, fromGrams / toGrams)

  const fromActivity = activityUnitScale(fromForm)
  const toActivity = activityUnitScale(toForm)
  if (fromActivity && toActivity && fromActivity.unit === toActivity.unit) {
    const multiplier = fromActivity.scale / toActivity.scale
    return rule(BUILTIN_ACTIVITY_PREFIX_CONVERSION_DOMAIN, multiplier)
  }
  return null
}

/** Reads "miu/ml" as a thousandth of "iu/ml". */
function activityUnitScale(form: string) {
  const [, milli, unit] = /^(m?)((?:iu|ru|u)\/m?l)$/.exec(form) ?? []
  return unit ? { unit, scale: milli ? 0.001 : 1 } : null
}

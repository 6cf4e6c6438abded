import { invertConversion, type UnitConversionRule } from '@/indicators/built-in-unit-conversions'
import { INDICATOR_CATALOG } from '@/indicators/indicator-catalog'

const ENTRIES = new Map(INDICATOR_CATALOG.map((entry) => [entry.key, entry]))

/** The conversions between the units of each built-in indicator, under its key. */
export const CATALOG_CONVERSIONS: readonly UnitConversionRule[] = INDICATOR_CATALOG.flatMap(
  ({ key, unitConversions }) => unitConversions.map((rule) => ({ ...rule, indicatorId: key })),
)

/** The conversions between the units of all indicators that one trend holds, in both directions. */
export function listConversionsOfTrend(projectKey: string | null): UnitConversionRule[] {
  return CATALOG_CONVERSIONS.filter(
    ({ indicatorId }) => getLocalIndicatorGroupingKey(indicatorId) === projectKey,
  ).flatMap((rule) => [rule, invertConversion(rule)])
}

/** The built-in indicator of a key. Blanks around the key don't count, its letters do exactly. */
export function findCatalogEntry(key: string | null | undefined) {
  return ENTRIES.get(key?.trim() ?? '')
}

/** What the built-in indicators of one trend have in common; null for a key that none of them has. */
export function getLocalIndicatorGroupingKey(key: string | null | undefined) {
  const entry = findCatalogEntry(key)
  return entry ? entry.projectKey || entry.key : null
}

import { normalizeUserMetricText } from '@/indicators/user-metric-text'
import { normalizeUserMetricUnit } from '@/indicators/user-metric-unit'

/** Where and how something was measured, as a report prints it. */
interface MeasuringContext {
  specimen: string | null | undefined
  valueKind: string | null | undefined
  unit: string | null | undefined
  method: string | null | undefined
}

/**
 * All kinds of blood are one specimen, and all kinds of urine. The person's own lab concepts are
 * stored with `specimenFamily`, which gives other texts.
 */
export function localSpecimenFamily(specimen: string | null | undefined) {
  const text = normalizeUserMetricText(specimen)
  if (/尿|urine/.test(text)) return 'urine'
  if (/血|serum|plasma|blood/.test(text)) return 'blood'
  return text || null
}

/** Tells the results that a remembered rule is for. Stored in `user_metric_rules.match_key`. */
export function buildLocalUserMetricMatchKey({
  rawName,
  ...context
}: MeasuringContext & { rawName: string | null | undefined }) {
  return `${normalizeUserMetricText(rawName)}|${buildLocalUserMetricSourceContext(context)}`
}

/** Tells the sources of one metric apart. Stored in `user_metric_sources.context_key`. */
export function buildLocalUserMetricSourceContext({
  specimen,
  valueKind,
  unit,
  method,
}: MeasuringContext) {
  return [
    localSpecimenFamily(specimen) ?? 'unknown',
    valueKind ?? '',
    normalizeUserMetricUnit(unit) ?? 'unitless',
    normalizeUserMetricText(method) || 'methodless',
  ].join('|')
}

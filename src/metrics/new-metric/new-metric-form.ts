import { parseMetricNumericInput } from '@/indicators/printed-numbers'
import type { ValueKind } from '@/indicators/value-kinds'
import type { NewUserMetric } from '@/user-metrics/changes/custom-metrics'

/** A metric of the person's own, as it is typed in. */
export interface NewMetricForm {
  name: string
  kind: Extract<ValueKind, 'numeric' | 'ordinal' | 'text'>
  unit: string
  low: string
  high: string
  /** The first result; it may be left out. */
  result: string
  /** Its day, "YYYY-MM-DD". */
  day: string
}

/** What is stored of it; null as long as something is missing or can't be read. */
export function readNewMetric({
  name,
  kind,
  unit,
  low,
  high,
  result,
  day,
}: NewMetricForm): NewUserMetric | null {
  const isNumeric = kind === 'numeric'
  const [referenceLow, referenceHigh, normalizedValue] = [low, high, result].map((text) =>
    isNumeric && text.trim() ? (parseMetricNumericInput(text) ?? NaN) : null,
  ) as [number | null, number | null, number | null]
  const isReadable = [referenceLow, referenceHigh, normalizedValue].every(
    (number) => !Number.isNaN(number),
  )
  if (!name.trim() || !isReadable || (referenceLow ?? -Infinity) > (referenceHigh ?? Infinity)) {
    return null
  }
  return {
    displayName: name,
    valueKind: kind,
    standardUnitRaw: isNumeric ? unit : null,
    referenceLow,
    referenceHigh,
    ...(result.trim() && {
      initialEntry: { observedDate: day, resultRaw: result, normalizedValue },
    }),
  }
}

import { normalizeUserMetricText } from '@/indicators/user-metric-text'

/**
 * The form in which the units of metrics are compared and stored in their keys. Values on reports are
 * compared by `unitKey`, which gives other texts.
 */
export function normalizeUserMetricUnit(unit: string | null | undefined) {
  return (
    normalizeUserMetricText(unit)
      .replace(/[μµ]/g, 'u')
      .replace(/^[*×x](?=10)/, '')
      // The power of "×10⁹/L" has lost its place above the line.
      .replace(/10(?=\d+\/)/, '10^') || null
  )
}

/**
 * The one form in which names, specimens and methods of metrics are compared. Stored keys are made of it,
 * so it never depends on the language of the device.
 */
export function normalizeUserMetricText(text: string | null | undefined) {
  return (text ?? '').normalize('NFKC').toLowerCase().replace(/\s+/g, '')
}

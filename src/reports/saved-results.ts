import type { LocalObservation } from '@/results/observation-records'
import type { ReportItem } from '@/results/report-item'

/** The result of each saved line that is on a built-in indicator. */
export function findSavedResults(
  lines: readonly ReportItem[],
  observations: readonly LocalObservation[],
): ReadonlyMap<ReportItem, LocalObservation> {
  const left = new Set(observations)
  const ids = new Set(lines.map(({ id }) => id))
  const results = new Map<ReportItem, LocalObservation>()
  for (const line of lines) {
    const result = [...left].find((one) => {
      const lineId = one.sourceReportItemId ?? ''
      return ids.has(lineId) ? lineId === line.id : sameSavedItem(line, one)
    })
    if (!result) continue
    left.delete(result)
    results.set(line, result)
  }
  return results
}

/** For results of earlier versions, which don't tell of which line they are. */
export function sameSavedItem(item: ReportItem, observation: LocalObservation) {
  const key = item.indicatorKey || item.indicator?.key
  if (key && observation.indicatorKey) return key === observation.indicatorKey
  if (item.indicatorId && observation.indicatorId) {
    return item.indicatorId === observation.indicatorId
  }
  const names = item.indicatorId
    ? [item.rawName, item.canonicalName, item.indicator?.displayNameZh]
    : [item.rawName]
  const wanted = normalizedReviewName(observation.indicatorNameZh)
  return names.some((name) => normalizedReviewName(name) === wanted)
}

/** Without what hospitals print around a name: asterisks, and the method in brackets. */
function normalizedReviewName(name: string | null | undefined) {
  return (name ?? '')
    .normalize('NFKC')
    .replace(/^[*＊]+/, '')
    .replace(/[－—–]/g, '-')
    .replace(/（/g, '(')
    .replace(/）/g, ')')
    .replace(/\([^)]*法\)/g, '')
    .replace(/\s+/g, '')
    .toLowerCase()
}

import { parseReportNumericValue } from '@/indicators/printed-numbers'
import { projectKeyForIndicatorKey } from '@/indicators/stable-trend-keys'
import type { LocalObservation } from '@/results/observation-records'
import type { EmbeddedIndicator, ReportItem } from '@/results/report-item'

/** A result as the line that it was read from, for reports that tell nothing of that line. */
export function localObservationToReportItem(
  observation: LocalObservation,
  reportId: string,
): ReportItem {
  const { indicatorId, indicatorKey, indicatorNameZh: name, rawValue } = observation
  return {
    id: observation.id,
    reportId,
    indicatorId,
    indicatorKey,
    rawName: name,
    rawAbbreviation: null,
    canonicalName: name,
    resultRaw: rawValue,
    resultNumeric: parseReportNumericValue(rawValue),
    unitRaw: observation.rawUnit,
    referenceRangeRaw: observation.rawReferenceRange,
    referenceLow: observation.normalizedRefLow,
    referenceHigh: observation.normalizedRefHigh,
    flagRaw: observation.rawFlag,
    verificationStatus: 'verified',
    matchConfidence: indicatorId ? 100 : null,
    indicatorProjectKey: projectKeyForIndicatorKey(indicatorKey),
    trendAssignmentMode: 'automatic',
    trendTargetMetricId: null,
    trendNewMetricName: null,
    trendSuggestionMetricId: null,
    trendSuggestionSource: null,
    trendSuggestionConfidence: null,
    indicator: describeIndicator(observation),
  }
}

function describeIndicator(observation: LocalObservation): EmbeddedIndicator | null {
  const { indicatorId, indicatorKey, indicatorNameZh: name } = observation
  if (!indicatorId) return null
  return {
    key: indicatorKey ?? '',
    displayNameZh: name,
    displayNameEn: name,
    abbreviation: null,
    canonicalUnit: observation.canonicalUnit,
    displayCategory: observation.displayCategory,
    projectKey: projectKeyForIndicatorKey(indicatorKey),
    trendable: true,
  }
}

/** The reviewed lines of a saved report, and behind them the results that none of them tells of. */
export function mergeSnapshotWithLocalObservations(
  items: readonly ReportItem[],
  observations: readonly LocalObservation[],
  reportId: string,
): ReportItem[] {
  const left = new Set(observations)
  const ids = new Set(items.map(({ id }) => id))
  const lines = items.map((item) => {
    const observation = [...left].find((one) => {
      const lineId = one.sourceReportItemId ?? ''
      return ids.has(lineId) ? lineId === item.id : sameSavedItem(item, one)
    })
    if (!observation) return item
    left.delete(observation)
    if (item.indicator?.trendable) return item
    const { indicatorId } = observation
    return {
      ...item,
      indicatorId,
      indicator: describeIndicator(observation),
      matchConfidence: indicatorId ? 100 : item.matchConfidence,
      verificationStatus: 'verified',
    }
  })
  return [...lines, ...[...left].map((one) => localObservationToReportItem(one, reportId))]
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

import { parseReportNumericValue } from '@/indicators/printed-numbers'
import { projectKeyForIndicatorKey } from '@/indicators/stable-trend-keys'
import { findSavedResults } from '@/reports/saved-results'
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
  const results = findSavedResults(items, observations)
  const told = new Set(results.values())
  const lines = items.map((item) => {
    const observation = results.get(item)
    if (!observation) return item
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
  const untold = observations.filter((one) => !told.has(one))
  return [...lines, ...untold.map((one) => localObservationToReportItem(one, reportId))]
}

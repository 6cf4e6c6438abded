import { readReportLine } from '@/results/received-report'
import type { ReportItem } from '@/results/report-item'
import { nowISO } from '@/store/ids-and-times'

/** One reviewed line as it is stored; beside these members it may carry some that only its writer knew. */
export type ReportReviewSnapshotItem = ReportItem

/**
 * All that was reviewed on a saved report, lines without an observation included. Observations and
 * trends are rebuilt from it.
 */
export interface ReportReviewSnapshot {
  /** 1 to 7. It stays as it was written, for saved edits treat the older ones differently. */
  version: number
  reportId: string
  savedAt: string
  items: readonly ReportReviewSnapshotItem[]
}

export function createReportReviewSnapshot(
  reportId: string,
  items: readonly ReportItem[],
): ReportReviewSnapshot {
  return { version: 7, reportId, savedAt: nowISO(), items: items.map(copyLine) }
}

/** Reads the stored text of any version; null when there is none or it can't be read. */
export function parseReportReviewSnapshot(
  json: string | null | undefined,
): ReportReviewSnapshot | null {
  if (!json) return null
  try {
    const { version, reportId, savedAt, items } = JSON.parse(json)
    if (![1, 2, 3, 4, 5, 6, 7].includes(version) || !Array.isArray(items)) return null
    return {
      version,
      reportId: String(reportId ?? ''),
      savedAt: String(savedAt ?? ''),
      items: items.map((line) => completeLine(readReportLine(line))),
    }
  } catch {
    return null
  }
}

export function snapshotItemToReportItem(
  item: ReportReviewSnapshotItem,
  reportId = item.reportId,
): ReportItem {
  return { ...copyLine(item), reportId }
}

type EveryMember = { [Member in keyof Required<ReportItem>]: ReportItem[Member] }

/** A line without what others have added to it, its members in the order in which they are stored. */
function copyLine(item: ReportItem) {
  const line: EveryMember = {
    id: item.id,
    reportId: item.reportId,
    indicatorId: item.indicatorId,
    indicatorKey: item.indicatorKey,
    rawName: item.rawName,
    rawAbbreviation: item.rawAbbreviation,
    canonicalName: item.canonicalName,
    resultRaw: item.resultRaw,
    resultNumeric: item.resultNumeric,
    unitRaw: item.unitRaw,
    referenceRangeRaw: item.referenceRangeRaw,
    referenceLow: item.referenceLow,
    referenceHigh: item.referenceHigh,
    flagRaw: item.flagRaw,
    verificationStatus: item.verificationStatus,
    matchConfidence: item.matchConfidence,
    specimenHint: item.specimenHint,
    sectionNameRaw: item.sectionNameRaw,
    methodRaw: item.methodRaw,
    patternRaw: item.patternRaw,
    sourceBlockKey: item.sourceBlockKey,
    sourceTextRaw: item.sourceTextRaw,
    componentKind: item.componentKind,
    componentIndex: item.componentIndex,
    componentSource: item.componentSource,
    componentConfidence: item.componentConfidence,
    indicatorProjectKey: item.indicatorProjectKey,
    matchReason: item.matchReason,
    isPreferredForCoreTrend: item.isPreferredForCoreTrend,
    trendAssignmentMode: item.trendAssignmentMode,
    trendTargetGroupId: item.trendTargetGroupId,
    trendTargetMetricId: item.trendTargetMetricId,
    trendTargetStableKey: item.trendTargetStableKey,
    trendNewMetricName: item.trendNewMetricName,
    trendSuggestionMetricId: item.trendSuggestionMetricId,
    trendSuggestionSource: item.trendSuggestionSource,
    trendSuggestionConfidence: item.trendSuggestionConfidence,
    trendProjectSuggestionGroupId: item.trendProjectSuggestionGroupId,
    trendProjectSuggestionClusterKey: item.trendProjectSuggestionClusterKey,
    trendProjectSuggestionSource: item.trendProjectSuggestionSource,
    trendProjectSuggestionConfidence: item.trendProjectSuggestionConfidence,
    indicator: item.indicator,
  }
  return completeLine(line)
}

/** Fills in what the writer of a line left out: in place, for thousands of reports are read at once. */
function completeLine(item: ReportItem) {
  // Some writers embed an unknown key as an empty text.
  item.indicatorKey ??= item.indicator?.key || null
  item.specimenHint ??= null
  item.sectionNameRaw ??= null
  item.methodRaw ??= null
  item.patternRaw ??= null
  item.sourceBlockKey ??= null
  item.sourceTextRaw ??= null
  item.componentKind ??= null
  item.componentIndex ??= null
  item.componentSource ??= null
  item.componentConfidence ??= null
  item.indicatorProjectKey ??= item.indicator?.projectKey ?? null
  item.matchReason ??= null
  item.isPreferredForCoreTrend ??= true
  item.trendAssignmentMode ??= 'automatic'
  item.trendTargetGroupId ??= null
  item.trendTargetMetricId ??= null
  item.trendTargetStableKey ??= null
  item.trendNewMetricName ??= null
  item.trendSuggestionMetricId ??= null
  item.trendSuggestionSource ??= null
  item.trendSuggestionConfidence ??= null
  item.trendProjectSuggestionGroupId ??= null
  item.trendProjectSuggestionClusterKey ??= null
  item.trendProjectSuggestionSource ??= null
  item.trendProjectSuggestionConfidence ??= null
  return item
}

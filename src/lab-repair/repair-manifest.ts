/*
 * Builds what is sent to the repair service about the stored lab reports, and the hash and size of
 * the whole set. `describeReport` passes the stored lines through `describeLine`, which joins them
 * by line id with how they came onto their trend, and returns the body together with its JSON
 * text. `hashManifest` works on the hashes of the single reports, not on their content, so those
 * have to be there first. Order matters throughout, since both arrays and object members end up in
 * text that gets hashed.
 */
import type {
  LabHistoryRepairReportUpload,
  LabHistoryRepairUploadItem,
} from '@/lab-repair/lab-history-repair-api'
import { digest } from '@/platform/digest'
import type { ReportReviewSnapshotItem } from '@/results/review-snapshot'

/** How a line's result came onto its trend. */
export interface LinePlace {
  assignedBy: string
  operationId: string | null
}

export type RepairReportHeader = Pick<
  LabHistoryRepairReportUpload,
  'reportId' | 'reportType' | 'hospitalName' | 'departmentName' | 'reportDate'
>

/** What is sent of a report. The hash of its text tells later whether the report is still the same. */
export function describeReport(
  { reportId, reportType, hospitalName, departmentName, reportDate }: RepairReportHeader,
  lines: readonly ReportReviewSnapshotItem[],
  places: ReadonlyMap<string, LinePlace>,
) {
  const items = lines.map((line) => describeLine(line, places.get(line.id)))
  // The members are written out so that extra ones on the header object stay out. Their order here
  // is their order in the JSON: moving one would give an unchanged report another text and so
  // another hash.
  const body = { reportId, reportType, hospitalName, departmentName, reportDate, items }
  return { body, json: JSON.stringify(body) }
}

/** A stored line has members that aren't sent, and may lack some that are. */
function describeLine(
  line: ReportReviewSnapshotItem,
  place: LinePlace | undefined,
): LabHistoryRepairUploadItem {
  // A line without a place falls back to its own mode, and one without either counts as
  // 'automatic'.
  const assignmentSource = place?.assignedBy ?? line.trendAssignmentMode ?? 'automatic'
  // `?? null` matters for the text: `JSON.stringify` drops undefined members but keeps null ones.
  return {
    itemKey: line.id,
    rawName: line.rawName,
    rawAbbreviation: line.rawAbbreviation,
    resultRaw: line.resultRaw,
    resultNumeric: line.resultNumeric,
    componentKind: line.componentKind ?? null,
    unitRaw: line.unitRaw,
    referenceRangeRaw: line.referenceRangeRaw,
    flagRaw: line.flagRaw,
    specimenHint: line.specimenHint,
    sectionNameRaw: line.sectionNameRaw,
    methodRaw: line.methodRaw,
    patternRaw: line.patternRaw ?? null,
    oldIndicatorId: line.indicatorId,
    oldIndicatorProjectKey: line.indicatorProjectKey ?? line.indicator?.projectKey ?? null,
    oldTrendable: line.indicator?.trendable ?? null,
    matchReason: line.matchReason ?? null,
    assignmentSource,
    untracked: isManualRepairItem(assignmentSource),
    wasMerged: place?.assignedBy === 'merge' || !!place?.operationId,
  }
}

/** Only records of earlier versions say so. */
export function isManualRepairItem(assignmentSource: string) {
  // ' Manual ' counts as manual too.
  return assignmentSource.trim().toLowerCase() === 'manual'
}

export function hashManifest(uploads: readonly LabHistoryRepairReportUpload[]) {
  const reports = uploads.map(({ reportId, inputHash }) => ({
    clientReportId: reportId,
    inputHash,
  }))
  return digest.sha256(JSON.stringify(reports))
}

export function sizeOfManifest(uploads: readonly LabHistoryRepairReportUpload[]) {
  const totalItems = uploads.reduce((sum, { items }) => sum + items.length, 0)
  return { totalReports: uploads.length, totalItems }
}

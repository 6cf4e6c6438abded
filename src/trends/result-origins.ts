import { parseReportReviewSnapshot, type ReportReviewSnapshotItem } from '@/results/review-snapshot'

/** What only its report tells about a result: the picture, and the line as it was reviewed. */
export interface ResultOrigin {
  reportImageUri: string | null
  line: ReportReviewSnapshotItem | undefined
}

export type FindResultOrigin = (result: {
  source_report_id: string | null
  source_report_item_id: string | null
}) => ResultOrigin

export interface ReportRow {
  id: string
  server_id: string | null
  image_uri: string | null
  review_snapshot_json: string | null
}

/** Reads each report once, however many results it holds. */
export function createResultOrigins(reports: readonly ReportRow[]): FindResultOrigin {
  const byServerId = new Map(reports.map((report) => [report.server_id, report]))
  const byId = new Map(reports.map((report) => [report.id, report]))
  const read = new Map<string, ReturnType<typeof readReport>>()

  function readReport(reportId: string) {
    // Results of early versions name the row itself.
    const rows = [byServerId.get(reportId), byId.get(reportId)]
    const firstWith = (column: 'image_uri' | 'review_snapshot_json') =>
      rows.map((row) => row?.[column] ?? null).find((value) => value !== null) ?? null
    const lines = parseReportReviewSnapshot(firstWith('review_snapshot_json'))?.items ?? []
    return {
      imageUri: firstWith('image_uri'),
      // Of lines with one id the first counts, which a map would give up for the last.
      lines: new Map([...lines].reverse().map((line) => [line.id, line])),
    }
  }

  return ({ source_report_id: reportId, source_report_item_id: itemId }) => {
    if (!reportId) return { reportImageUri: null, line: undefined }
    const report = read.get(reportId) ?? readReport(reportId)
    read.set(reportId, report)
    return { reportImageUri: report.imageUri, line: itemId ? report.lines.get(itemId) : undefined }
  }
}

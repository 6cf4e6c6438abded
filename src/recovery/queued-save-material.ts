import type { ReportSaveOutboxRow } from '@/reports/older-versions/report-save-outbox'
import type { LabReportMaterialData } from '@/results/lab-report-data'
import type { ReportItem } from '@/results/report-item'
import { isRecord } from '@/store/stored-json'

/** A report that an older version saved and had yet to send, as its outbox held it. */
export type LegacyQueuedSave = Pick<
  ReportSaveOutboxRow,
  'report_id' | 'client_save_id' | 'request_json' | 'created_at' | 'updated_at'
> & { state: string }

/**
 * The report with its lines as the person had reviewed them. Fails with "LEGACY_INVALID_JSON" or
 * "LEGACY_DRAFT_INCOMPLETE".
 */
export function materialOfQueuedSave(save: LegacyQueuedSave): LabReportMaterialData {
  const request = parse(save.request_json)
  const isOfReport =
    isRecord(request) && (request.reportId == null || request.reportId === save.report_id)
  if (!isOfReport || !isRecord(request.report) || !hasReviewedLines(request.reviewItems)) {
    throw new Error('LEGACY_DRAFT_INCOMPLETE')
  }
  const { report, reviewItems } = request
  const header: Record<string, unknown> = { ...report }
  const text = (name: string) => {
    const value = header[name]
    return typeof value === 'string' ? value : null
  }
  return {
    report: {
      id: save.report_id,
      userId: '',
      status: 'verified',
      linkedMedicalRecordId: null,
      linkedMedicalDocumentId: null,
      hospitalName: text('hospitalName'),
      departmentName: text('departmentName'),
      doctorName: text('doctorName'),
      reportType: text('reportType'),
      patientName: null,
      collectedAt: text('collectedAt') || text('reportedAt') || text('reportDate'),
      reportedAt: null,
      createdAt: text('createdAt') ?? save.created_at,
      updatedAt: save.updated_at,
      imageUrl: null,
      image: null,
      extraction: null,
      _count: { items: reviewItems.length, observations: 0 },
    },
    items: reviewItems,
  }
}

function parse(json: string): { [member: string]: unknown } | null {
  try {
    return JSON.parse(json)
  } catch {
    throw new Error('LEGACY_INVALID_JSON')
  }
}

/** Results and their places on trends hang on the ids of the lines. */
function hasReviewedLines(items: unknown): items is ReportItem[] {
  if (!Array.isArray(items) || !items.length) return false
  const areLines = items.every(
    (item) =>
      isRecord(item) && item.id && typeof item.id === 'string' && typeof item.rawName === 'string',
  )
  return areLines && new Set(items.map(({ id }) => id)).size === items.length
}

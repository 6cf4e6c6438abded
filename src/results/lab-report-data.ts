import type { ReportItem } from '@/results/report-item'

/** The header of a lab report as the service tells it; members that nobody reads here are carried along. */
export interface LabReportHeader {
  id: string
  status?: string | null
  hospitalName?: string | null
  departmentName?: string | null
  doctorName?: string | null
  reportType?: string | null
  collectedAt?: string | null
  reportedAt?: string | null
  createdAt?: string | null
  imageUrl?: string | null
  [carriedAlong: string]: unknown
}

/** A lab report as it was read, or as the person edits it. */
export interface LabReportMaterialData {
  report: LabReportHeader
  items: ReportItem[]
}

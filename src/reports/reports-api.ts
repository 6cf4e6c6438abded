import { apiClient, type RequestOptions } from '@/account/api-client'
import type { LabReportHeader, MaterialKind } from '@/reports/material-records'
import { idInAddress } from '@/reports/service-ids'

const resources: Record<MaterialKind, string> = {
  lab_report: 'reports',
  medical_record: 'medical-records',
  medical_document: 'medical-documents',
}

/** Where the service keeps a paper. */
export function materialPath(kind: MaterialKind, sourceId: string): string {
  return `/${resources[kind]}/${idInAddress(sourceId)}`
}

export const reportsApi = {
  list: () => apiClient.get<LabReportHeader[]>('/reports'),
  get: (id: string, options?: RequestOptions) =>
    apiClient.get<LabReportHeader>(materialPath('lab_report', id), options),
}

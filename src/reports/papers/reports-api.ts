import { apiClient, type RequestOptions } from '@/account/api-client'
import { servicePathOf } from '@/account/service-path'
import type { MaterialKind } from '@/reports/papers/material-records'
import type { LabReportHeader } from '@/results/lab-report-data'

const resources: Record<MaterialKind, string> = {
  lab_report: 'reports',
  medical_record: 'medical-records',
  medical_document: 'medical-documents',
}

/** Where the service keeps a paper. */
export function materialPath(kind: MaterialKind, sourceId: string): string {
  return servicePathOf(resources[kind], sourceId)
}

export const reportsApi = {
  list: (options?: RequestOptions) => apiClient.get<LabReportHeader[]>('/reports', options),
  get: (id: string, options?: RequestOptions) =>
    apiClient.get<LabReportHeader>(materialPath('lab_report', id), options),
}

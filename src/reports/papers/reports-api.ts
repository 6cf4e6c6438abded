import { apiClient, type RequestOptions } from '@/account/api-client'
import { readEntries } from '@/account/received'
import { servicePathOf } from '@/account/service-path'
import type { MaterialKind } from '@/reports/papers/material-records'
import { readReportHeader } from '@/results/received-report'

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
  async list(options?: RequestOptions) {
    const { data, ...answer } = await apiClient.get('/reports', options)
    return { ...answer, data: readEntries(data, readReportHeader) }
  },
  async get(id: string, options?: RequestOptions) {
    const { data, ...answer } = await apiClient.get(materialPath('lab_report', id), options)
    return { ...answer, data: readReportHeader(data) }
  },
}

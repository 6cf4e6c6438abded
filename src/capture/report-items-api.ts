import { apiClient } from '@/account/api-client'
import { servicePathOf } from '@/account/service-path'
import { materialPath } from '@/reports/papers/reports-api'

const itemPath = (reportId: string, itemId: string) =>
  materialPath('lab_report', reportId) + servicePathOf('items', itemId)

/** The lines of a report as the service keeps them. */
export const reportItemsApi = {
  create: (reportId: string, body: unknown) =>
    apiClient.post(`${materialPath('lab_report', reportId)}/items`, body),
  update: (reportId: string, itemId: string, body: unknown) =>
    apiClient.patch(itemPath(reportId, itemId), body),
  updateSourceBlock: (reportId: string, itemId: string, body: unknown) =>
    apiClient.patch(`${itemPath(reportId, itemId)}/source-block`, body),
  delete: (reportId: string, itemId: string) => apiClient.delete(itemPath(reportId, itemId)),
  keepRaw: (reportId: string, itemId: string) =>
    apiClient.post(`${itemPath(reportId, itemId)}/keep-raw`),
}

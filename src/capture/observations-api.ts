import { apiClient } from '@/account/api-client'
import { servicePathOf } from '@/account/service-path'
import { receiveLocalMaterial, saveLocalMaterial } from '@/reports/papers/material-store'
import { kickLocalMaterialSync } from '@/reports/papers/material-sync'
import { deleteObservation } from '@/reports/report-deletion'
import type { LabReportHeader, LabReportMaterialData } from '@/results/lab-report-data'
import type { ReportItem } from '@/results/report-item'
import { assertAccountSession, captureAccountSession } from '@/store/account-session'
import { markDirty } from '@/store/view-dirty-flags'

interface ReviewedReport {
  report: LabReportHeader | null
  items: ReportItem[] | null
  /** The phone's own copy of the photo. */
  imageUri: string | null
  /** What the review began from. */
  baseline: LabReportMaterialData
}

const observationPath = (id: string) => servicePathOf('observations', id)

export const observationsApi = {
  /** Makes a report that the person has checked part of the record on this phone. */
  async saveFromReport(sourceId: string, { report, items, imageUri, baseline }: ReviewedReport) {
    const session = captureAccountSession()
    if (!items || !report) throw new Error('LOCAL_REPORT_SAVE_INPUT_MISSING')
    const data = { report: { ...report, id: sourceId }, items }
    const image = report.imageUrl ? { path: report.imageUrl, sha256: null, sizeBytes: null } : null
    await receiveLocalMaterial(
      {
        protocol: 'local_material_v1',
        kind: 'lab_report',
        sourceId,
        sourceVersion: null,
        data,
        image,
      },
      imageUri,
    )
    assertAccountSession(session)
    await saveLocalMaterial('lab_report', sourceId, data, { baseline })
    assertAccountSession(session)
    markDirty('timeline')
    markDirty('metrics')
    kickLocalMaterialSync()
    return { data: { savedLocally: true, status: 'verified' } as const }
  },
  list: () => apiClient.get('/observations'),
  verify: (id: string) => apiClient.post(`${observationPath(id)}/verify`),
  async delete(id: string) {
    await deleteObservation(id)
    return { data: { deleted: true } as const }
  },
}

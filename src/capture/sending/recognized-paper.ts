import type { UploadQueueStatus } from '@/capture/upload-api'
import { medicalDocumentsApi } from '@/reports/papers/medical-papers-api'
import { bindSubmittedMaterialImage } from '@/reports/papers/submitted-images'
import type { AccountSession } from '@/store/account-session'

/** Where a paper that was read is looked at. */
export type PaperPath = `/${'report' | 'medical-record' | 'medical-document'}/${string}`

/** Keeps what the service made of an upload, and tells where it stands; null where it is none that we know. */
export async function keepRecognizedPaper(
  reportId: string,
  { status, linkedMedicalRecordId, linkedMedicalDocumentId }: UploadQueueStatus,
  session: AccountSession,
): Promise<PaperPath | null> {
  switch (status) {
    case 'needs_review':
    case 'extracted':
    case 'verified':
    case 'partially_verified':
      return pathOf('report', reportId)
    case 'medical_record':
      if (!linkedMedicalRecordId) return null
      await bindSubmittedMaterialImage(reportId, linkedMedicalRecordId, session)
      return pathOf('medical-record', linkedMedicalRecordId)
    case 'medical_document':
      if (!linkedMedicalDocumentId) return null
      await bindSubmittedMaterialImage(reportId, linkedMedicalDocumentId, session)
      return keepMedicalDocument(linkedMedicalDocumentId)
    default:
      return null
  }
}

export async function keepMedicalDocument(id: string): Promise<PaperPath> {
  const { data: document } = await medicalDocumentsApi.archiveFromServer(id)
  return pathOf('medical-document', document.id)
}

const pathOf = (screen: 'report' | 'medical-record' | 'medical-document', id: string): PaperPath =>
  `/${screen}/${encodeURIComponent(id)}`

import { apiClient, type ApiResponse } from '@/account/api-client'
import { readEntry } from '@/account/received'
import { servicePathOf } from '@/account/service-path'
import type { FormPart, HttpRequest } from '@/platform/http.types'
import { materialPath } from '@/reports/papers/reports-api'
import { readReportLines } from '@/results/received-report'
import type { ReportItem } from '@/results/report-item'
import { type AccountSession, captureAccountSession } from '@/store/account-session'

export interface UploadResponse {
  /** From here on the id of the report. */
  id: string
  /** "medical-document" when the service filed it at once; anything else is a report yet to be read. */
  type: string
  supportId: string
}

const recognitionStages = ['queued', 'recognizing', 'matching', 'finalizing'] as const
export type RecognitionStage = (typeof recognitionStages)[number]

export interface UploadQueueStatus {
  /** The service has finished reading. */
  done: boolean
  status:
    | 'processing'
    | 'needs_review'
    | 'extracted'
    | 'verified'
    | 'partially_verified'
    | 'failed'
    | 'medical_record'
    | 'medical_document'
  stage?: string
  /** It is being worked on. */
  isActive?: boolean
  /** Uploads ahead of this one. */
  queueDepth?: number
  estimatedSeconds?: number
  isHighPeak?: boolean
  supportId?: string
  /** What the upload became, with the status "medical_record". */
  linkedMedicalRecordId?: string
  /** The same with the status "medical_document". */
  linkedMedicalDocumentId?: string
}

export interface ReportExtraction {
  extraction: { status: string; errorCode?: string | null } | null
  items: ReportItem[]
}

/** The stage that an upload is in; the service may know others than this version of the app. */
export function queueStage({ stage, isActive }: UploadQueueStatus): RecognitionStage {
  const known = recognitionStages.find((each) => each === stage)
  return known ?? (isActive ? 'recognizing' : 'queued')
}

export const uploadApi = {
  /** Tells the progress in percent, but never 100: only the answer says that it has arrived. */
  async upload(
    form: readonly FormPart[],
    onProgress?: (percent: number) => void,
    accountSession: AccountSession = captureAccountSession(),
  ) {
    const onUploadProgress: HttpRequest['onUploadProgress'] = ({ sentBytes, totalBytes }) =>
      onProgress?.(totalBytes > 0 ? Math.min(Math.round((sentBytes / totalBytes) * 100), 99) : 30)
    const { data, ...rest } = await apiClient.post(
      '/upload',
      { form },
      { accountSession, onUploadProgress },
    )
    return { ...rest, data: readUpload(data) }
  },
  getQueueStatus: (id: string, accountSession: AccountSession = captureAccountSession()) =>
    apiClient.get<UploadQueueStatus>(servicePathOf('upload/queue-status', id), { accountSession }),
}

/** An answer that names no report doesn't say that the photo has arrived. */
function readUpload(received: unknown) {
  const upload = readEntry<UploadResponse>(received, { texts: ['id', 'type', 'supportId'] })
  if (!upload.id) throw new Error('UPLOAD_WITHOUT_ID')
  return upload
}

export const extractionApi = {
  /** Has the service read the report once more. */
  trigger: (reportId: string) =>
    readExtraction(reportId, apiClient.post(`${materialPath('lab_report', reportId)}/extract`)),
  get: (reportId: string) =>
    readExtraction(reportId, apiClient.get(`${materialPath('lab_report', reportId)}/extraction`)),
}

async function readExtraction(reportId: string, answer: Promise<ApiResponse>) {
  const { data, ...rest } = await answer
  const extraction = readEntry<ReportExtraction>(data, {})
  const items = readReportLines(extraction.items ?? [], reportId)
  return { ...rest, data: { ...extraction, items } }
}

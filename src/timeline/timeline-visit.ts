import type { LocalImageArchive } from '@/reports/papers/image-archive-store'
import type { LocalMedicalDocument, LocalMedicalRecord } from '@/reports/papers/material-records'

/** The papers of one hospital from around one day, as one card of the timeline. */
export interface TimelineVisit {
  id: string
  hospitalName: string
  reports: VisitReport[]
  medicalRecords: VisitMedicalRecord[]
  medicalDocuments: VisitMedicalDocument[]
  localImageArchives: VisitImageArchive[]
}

export interface VisitReport {
  id: string
  serverId: string | null
  reportType: string | null
  /** As printed or typed. */
  collectedAt: string | null
  status: string
  itemCount: number
}

export type VisitMedicalRecord = Pick<
  LocalMedicalRecord,
  | 'id'
  | 'imageUrl'
  | 'visitDate'
  | 'departmentName'
  | 'chiefComplaint'
  | 'diagnosis'
  | 'treatment'
  | 'notes'
>

export type VisitMedicalDocument = Pick<
  LocalMedicalDocument,
  'id' | 'imageUrl' | 'titleRaw' | 'documentDate' | 'departmentName' | 'rawText'
>

export type VisitImageArchive = Pick<
  LocalImageArchive,
  'id' | 'imageUri' | 'archiveDate' | 'archiveTime' | 'departmentName' | 'doctorName'
>

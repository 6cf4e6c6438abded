import type { LabReportMaterialData } from '@/results/lab-report-data'

/** The three kinds of paper that the service reads for the person. */
export type MaterialKind = 'lab_report' | MedicalPaperKind
export type MedicalPaperKind = 'medical_record' | 'medical_document'

export interface PrescribedMedication {
  name: string
  dose?: string | null
  frequency?: string | null
  note?: string | null
}

export interface MedicalRecord {
  id: string
  imageUrl?: string | null
  documentType?: string | null
  hospitalName?: string | null
  departmentName?: string | null
  visitDate?: string | null
  chiefComplaint?: string | null
  presentIllness?: string | null
  pastHistory?: string | null
  diagnosis?: string | null
  prescribedMedications?: readonly PrescribedMedication[] | null
  treatment?: string | null
  notes?: string | null
  createdAt?: string | null
  updatedAt?: string | null
}

/** What the doctor has put into words. */
export const MEDICAL_RECORD_NOTES = [
  'chiefComplaint',
  'presentIllness',
  'pastHistory',
  'diagnosis',
  'treatment',
  'notes',
] as const satisfies (keyof MedicalRecord)[]

/** As the phone keeps it. */
export type LocalMedicalRecord = Required<MedicalRecord>

/** One passage of a medical document, under the label that was printed above or before it. */
export interface MedicalDocumentSection {
  id: string
  labelRaw: string | null
  valueRaw: string
  /** From 0. */
  order: number
}

export interface MedicalDocument {
  id: string
  imageUrl?: string | null
  titleRaw?: string | null
  hospitalName?: string | null
  departmentName?: string | null
  doctorName?: string | null
  documentDate?: string | null
  sections: readonly MedicalDocumentSection[]
  /** The whole document as plain text. */
  rawText?: string
  extractionVersion: number
  createdAt?: string | null
  updatedAt?: string | null
}

/** As the phone keeps it. */
export type LocalMedicalDocument = Required<MedicalDocument>

export interface MaterialData {
  lab_report: LabReportMaterialData
  medical_record: MedicalRecord
  medical_document: MedicalDocument
}

/** The picture behind a material, as the service keeps it. */
export interface MaterialImage {
  path: string
  sha256: string | null
  sizeBytes: number | null
}

/** One paper as the service hands it over, or as the phone builds it (then without version and hash). */
export type LocalMaterialDelivery = {
  [Kind in MaterialKind]: {
    protocol: 'local_material_v1'
    kind: Kind
    sourceId: string
    sourceVersion: string | null
    data: MaterialData[Kind]
    image: MaterialImage | null
  }
}[MaterialKind]

/** The phone's envelope around one paper. */
export interface LocalMaterialRow<Kind extends MaterialKind = MaterialKind> {
  kind: Kind
  source_id: string
  source_version: string | null
  receipt_json: string | null
  /** The version last acknowledged, or "server_absent" when the service no longer has the paper. */
  acknowledged_version: string | null
  original_json: string
  /** What the person edits; after a save, what was saved. */
  draft_json: string
  local_revision: number
  /** There are unsaved edits while `local_revision` is greater. */
  committed_revision: number
  image_uri: string | null
  image_json: string | null
  /** Set once the file at `image_uri` was checked against `image_json`. */
  image_sha256: string | null
  state: 'draft' | 'saved' | 'deleted'
  legacy_json: string | null
  created_at: string
  updated_at: string
}

/** Data as it is stored, which other phones read too: without the name of a file on this one. */
export function portableData(data: MaterialData[MaterialKind]): MaterialData[MaterialKind] {
  if ('report' in data) return { ...data, report: withoutFileOfPhone(data.report) }
  return withoutFileOfPhone(data)
}

function withoutFileOfPhone<Data extends { imageUrl?: string | null }>(data: Data): Data {
  return data.imageUrl?.startsWith('file:') ? { ...data, imageUrl: null } : data
}

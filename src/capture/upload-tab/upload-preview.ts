import type { UploadGroup } from '@/capture/upload-tab/paper-groups'
import type { UploadSelection } from '@/capture/upload-tab/upload-selection'
import type { LocalMedicalDocument, LocalMedicalRecord } from '@/reports/papers/material-records'
import type { ImagePlace } from '@/store/image-read-journal'
import { t } from '@/ui/locale'

/** A paper to be read beside the list. */
export interface UploadPreview {
  date: string
  title: string
  status: string
  imageUri: string | null
  /** Where the record names the image. */
  place: ImagePlace
  fields: readonly (readonly [label: string, value: string | null])[]
}

/** Null for a lab report, which opens in its own form there, and for a paper that is gone. */
export function previewPaper(
  groups: readonly UploadGroup[],
  { kind, id }: UploadSelection,
): UploadPreview | null {
  for (const group of groups) {
    const preview = previewIn(group, kind, id)
    if (preview) return { ...preview, date: preview.date?.slice(0, 10) || group.date }
  }
  return null
}

function previewIn(group: UploadGroup, kind: UploadSelection['kind'], id: string) {
  const isIt = (paper: { id: string }) => paper.id === id
  if (kind === 'medical-record') {
    const record = group.medicalRecords.find(isIt)
    return record && previewRecord(record)
  }
  if (kind === 'medical-document') {
    const document = group.medicalDocuments.find(isIt)
    return document && previewDocument(document)
  }
  const archive = kind === 'local-archive' && group.localImageArchives.find(isIt)
  return (
    archive && {
      date: archive.archiveDate,
      title: t('uploadPreview.archive'),
      status: t('uploadPreview.unrecognized'),
      imageUri: archive.imageUri,
      place: { table: 'local_image_archives', id } as const,
      fields: [],
    }
  )
}

function previewRecord(record: LocalMedicalRecord) {
  const medicines = record.prescribedMedications?.map(({ name, dose, frequency, note }) =>
    [name, dose, frequency, note].filter(Boolean).join(' · '),
  )
  const fields = [
    [t('uploadPreview.complaint'), record.chiefComplaint],
    [t('uploadPreview.illness'), record.presentIllness],
    [t('uploadPreview.history'), record.pastHistory],
    [t('uploadPreview.diagnosis'), record.diagnosis],
    [t('uploadPreview.treatment'), record.treatment],
    [t('uploadPreview.notes'), record.notes],
    [t('uploadPreview.medications'), medicines?.join('\n') ?? null],
  ] as const
  return {
    date: record.visitDate,
    title: t('uploadPreview.record'),
    status: t('uploadPreview.saved'),
    imageUri: record.imageUrl,
    place: { table: 'medical_records', id: record.id } as const,
    fields: fields.filter(([, value]) => value),
  }
}

function previewDocument(document: LocalMedicalDocument) {
  return {
    date: document.documentDate,
    title: document.titleRaw || t('uploadPreview.document'),
    status: t('uploadPreview.saved'),
    imageUri: document.imageUrl,
    place: { table: 'medical_documents', id: document.id } as const,
    fields: document.rawText ? [[t('uploadPreview.original'), document.rawText] as const] : [],
  }
}

import type {
  LocalMedicalDocument,
  MedicalDocumentSection,
} from '@/reports/papers/material-records'
import {
  composeMedicalDocumentSections,
  splitMedicalDocumentSections,
} from '@/reports/papers/medical-document-sections'
import { medicalDocumentsApi } from '@/reports/papers/medical-papers-api'
import type { PaperKind } from '@/timeline/papers/use-paper-form'

export interface MedicalDocumentForm {
  titleRaw: string
  hospitalName: string
  departmentName: string
  doctorName: string
  /** What was examined. On the paper it is a section of its own, which comes first. */
  subjectRaw: string
  subjectLabelRaw: string
  subjectSectionId: string | null
  documentDate: string
  /** All others. */
  sections: readonly MedicalDocumentSection[]
}

export const MEDICAL_DOCUMENT: PaperKind<LocalMedicalDocument, MedicalDocumentForm> = {
  api: medicalDocumentsApi,
  formOf(document) {
    const { subjectSection, sections, ...found } = splitMedicalDocumentSections(document.sections)
    return {
      titleRaw: document.titleRaw ?? '',
      hospitalName: document.hospitalName || found.hospitalName || '',
      departmentName: document.departmentName || found.departmentName || '',
      doctorName: document.doctorName ?? '',
      subjectRaw: subjectSection?.valueRaw ?? '',
      subjectLabelRaw: subjectSection?.labelRaw ?? '检查项目',
      subjectSectionId: subjectSection?.id ?? null,
      documentDate: document.documentDate || found.documentDate || '',
      sections,
    }
  },
  patchOf({ subjectRaw, subjectLabelRaw, subjectSectionId, sections, ...facts }, documentId) {
    const trimmed = sections.map((section) => ({
      ...section,
      labelRaw: section.labelRaw?.trim() || null,
      valueRaw: section.valueRaw.trim(),
    }))
    const subject = { subjectRaw, subjectLabelRaw, subjectSectionId }
    return {
      ...facts,
      sections: composeMedicalDocumentSections({ documentId, ...subject, sections: trimmed }),
    }
  },
  savedMessage: '医疗资料已更新。',
  deleteTitle: '删除医疗资料',
  deleteMessage: '原图和识别文字会一起删除，无法恢复。',
  failureAdvice: '请稍后重试。',
}

import type { Sql } from '@/platform/database.types'
import type {
  LocalMedicalDocument,
  MedicalDocumentSection,
} from '@/reports/papers/material-records'
import {
  buildMedicalDocumentRawText,
  sanitizeMedicalDocumentContent,
} from '@/reports/papers/medical-document-sections'
import { getDb } from '@/store/local-db'
import { parseStoredList } from '@/store/stored-json'
import { workInSlices } from '@/store/work-in-slices'

type MedicalDocumentRow = Omit<LocalMedicalDocument, 'sections' | 'rawText'> & {
  sectionsJson: string
}

const MEDICAL_DOCUMENTS = `
  SELECT id, image_uri AS imageUrl, title_raw AS titleRaw, hospital_name AS hospitalName,
      department_name AS departmentName, doctor_name AS doctorName, document_date AS documentDate,
      sections_json AS sectionsJson, extraction_version AS extractionVersion,
      created_at AS createdAt, updated_at AS updatedAt
    FROM medical_documents`

/** By their printed date, newest first. */
export async function listLocalMedicalDocuments() {
  const db = await getDb()
  const rows = await db.all<MedicalDocumentRow>(MEDICAL_DOCUMENTS)
  // The database would carry the long texts along while it sorts, which takes longer than to read them.
  const timeOf = ({ documentDate, createdAt }: MedicalDocumentRow) =>
    documentDate ?? createdAt ?? ''
  rows.sort((a, b) => Number(timeOf(a) < timeOf(b)) - Number(timeOf(a) > timeOf(b)))
  const documents: LocalMedicalDocument[] = []
  await workInSlices(rows, (row) => documents.push(rowToDocument(row)))
  return documents
}

export async function getLocalMedicalDocument(id: string) {
  return readMedicalDocument(await getDb(), id)
}

export async function readMedicalDocument(db: Sql, id: string) {
  const row = await db.first<MedicalDocumentRow>(`${MEDICAL_DOCUMENTS} WHERE id = ?`, [id])
  return row && rowToDocument(row)
}

function rowToDocument({ sectionsJson, ...row }: MedicalDocumentRow): LocalMedicalDocument {
  const content = sanitizeMedicalDocumentContent(parseStoredList(sectionsJson).filter(isSection))
  return {
    ...row,
    hospitalName: row.hospitalName || content.hospitalName || null,
    departmentName: row.departmentName || content.departmentName || null,
    documentDate: row.documentDate || content.documentDate || null,
    sections: content.sections,
    rawText: buildMedicalDocumentRawText(row.titleRaw, content.sections),
  }
}

function isSection(stored: unknown): stored is MedicalDocumentSection {
  const { id, valueRaw, order } = (stored ?? {}) as Partial<MedicalDocumentSection>
  return typeof id === 'string' && typeof valueRaw === 'string' && typeof order === 'number'
}

import type { Sql } from '@/platform/database.types'
import type { LocalMedicalRecord } from '@/reports/papers/material-records'
import { readPrescribedMedications } from '@/reports/papers/received-papers'
import { getDb } from '@/store/local-db'
import { readRows } from '@/store/readable-rows'
import { isRecord } from '@/store/stored-json'

type MedicalRecordRow = Omit<LocalMedicalRecord, 'prescribedMedications'> & {
  medicationsJson: string | null
}

const MEDICAL_RECORDS = `
  SELECT id, image_uri AS imageUrl, coalesce(nullif(document_type, ''), 'medical_record') AS documentType,
      hospital_name AS hospitalName, department_name AS departmentName, visit_date AS visitDate,
      chief_complaint AS chiefComplaint, present_illness AS presentIllness, past_history AS pastHistory,
      diagnosis, prescribed_medications AS medicationsJson, treatment, notes,
      created_at AS createdAt, updated_at AS updatedAt
    FROM medical_records`

/** Newest first. */
export async function listLocalMedicalRecords() {
  return readMedicalRecords(await getDb())
}

export async function readMedicalRecords(db: Sql) {
  return readRows(
    await db.all<MedicalRecordRow>(`${MEDICAL_RECORDS} ORDER BY created_at DESC`),
    rowToRecord,
  )
}

export async function getLocalMedicalRecord(id: string) {
  return readMedicalRecord(await getDb(), id)
}

export async function readMedicalRecord(db: Sql, id: string) {
  const row = await db.first<MedicalRecordRow>(`${MEDICAL_RECORDS} WHERE id = ?`, [id])
  return row && rowToRecord(row)
}

/** Fails where the medicines can't be read: shown without them, the next save would delete them. */
function rowToRecord({ medicationsJson, ...record }: MedicalRecordRow): LocalMedicalRecord {
  const prescribedMedications = medicationsJson ? JSON.parse(medicationsJson) : null
  const isReadable = Array.isArray(prescribedMedications) && prescribedMedications.every(isRecord)
  if (prescribedMedications !== null && !isReadable) {
    throw new Error('MEDICAL_RECORD_UNREADABLE')
  }
  return {
    ...record,
    prescribedMedications:
      prescribedMedications && readPrescribedMedications(prescribedMedications),
  }
}

import type { Sql } from '@/platform/database.types'
import {
  isManualTimelineRecordType,
  type ManualTimelineAttachment,
  type ManualTimelineMedication,
  type ManualTimelineRecord,
} from '@/reports/by-hand/manual-record'
import { getDb } from '@/store/local-db'
import { readTogether } from '@/store/read-together'
import { readRows } from '@/store/readable-rows'
import { findRows } from '@/store/row-look-up'

type RecordRow = Omit<ManualTimelineRecord, 'type' | 'medications' | 'attachments'> & {
  type: string
}

const RECORDS = `
  SELECT id, record_type AS type, record_date AS date, title, hospital_name AS hospitalName,
      department_name AS departmentName, doctor_name AS doctorName,
      examination_notes AS examinationNotes, notes, created_at AS createdAt, updated_at AS updatedAt
    FROM manual_timeline_records`

const MEDICATIONS = `
  SELECT id, record_id AS recordId, name, strength, directions, position,
      created_at AS createdAt, updated_at AS updatedAt
    FROM manual_timeline_medications`

const ATTACHMENTS = `
  SELECT id, record_id AS recordId, image_uri AS imageUri, position,
      created_at AS createdAt, updated_at AS updatedAt
    FROM manual_timeline_attachments`

/** Newest day first. */
export async function listManualTimelineRecords(): Promise<ManualTimelineRecord[]> {
  const db = await getDb()
  const { records, medications, attachments } = await readTogether({
    records: db.all<RecordRow>(`${RECORDS} ORDER BY record_date DESC, created_at DESC, id DESC`),
    medications: db.all<ManualTimelineMedication>(`${MEDICATIONS} ORDER BY position, created_at`),
    attachments: db.all<ManualTimelineAttachment>(`${ATTACHMENTS} ORDER BY position, created_at`),
  })
  return readRows(records, (row) =>
    recordFromRows(
      row,
      findRows(medications, 'recordId', row.id),
      findRows(attachments, 'recordId', row.id),
    ),
  )
}

export async function getManualTimelineRecord(id: string) {
  return readRecord(await getDb(), id)
}

async function readRecord(db: Sql, id: string) {
  const { row, medications, attachments } = await readTogether({
    row: db.first<RecordRow>(`${RECORDS} WHERE id = ?`, [id]),
    medications: db.all<ManualTimelineMedication>(
      `${MEDICATIONS} WHERE record_id = ? ORDER BY position, created_at`,
      [id],
    ),
    attachments: db.all<ManualTimelineAttachment>(
      `${ATTACHMENTS} WHERE record_id = ? ORDER BY position, created_at`,
      [id],
    ),
  })
  return row && recordFromRows(row, medications, attachments)
}

function recordFromRows(
  row: RecordRow,
  medications: readonly ManualTimelineMedication[],
  attachments: readonly ManualTimelineAttachment[],
): ManualTimelineRecord {
  const { type } = row
  if (!isManualTimelineRecordType(type)) throw new Error('MANUAL_TIMELINE_TYPE_INVALID')
  return { ...row, type, medications, attachments }
}

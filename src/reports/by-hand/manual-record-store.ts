import type { Sql } from '@/platform/database.types'
import {
  isManualTimelineRecordType,
  type ManualTimelineAttachment,
  type ManualTimelineMedication,
  type ManualTimelineRecord,
} from '@/reports/by-hand/manual-record'
import { copyImagesIn, removeCopies } from '@/reports/by-hand/manual-record-images'
import {
  type ManualTimelineRecordInput,
  normalizeManualRecordInput,
} from '@/reports/by-hand/manual-record-input'
import { insertMedicationLines } from '@/reports/by-hand/medication-lines'
import { letGoOfImages } from '@/reports/papers/unreferenced-images'
import {
  type AccountSession,
  assertAccountSession,
  captureAccountSession,
} from '@/store/account-session'
import { markCloudBackupAssetsDirty, requestCloudBackupSync } from '@/store/backup-signals'
import { withCloudBackupDeletionIntent } from '@/store/deletion-intents'
import { newId, nowISO, todayISO } from '@/store/ids-and-times'
import { getDb } from '@/store/local-db'
import { readTogether } from '@/store/read-together'
import { readRows } from '@/store/readable-rows'
import { changeRecord } from '@/store/record-change'
import { findRow, findRows, idsOf } from '@/store/row-look-up'
import { findUnspentIds } from '@/store/unspent-ids'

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

/** All but the plans made by themselves whose visits have turned out to be of other days. */
const IS_SHOWN = `(auto_generated_from_medical_records = 0 OR EXISTS (
  SELECT 1 FROM manual_timeline_medications WHERE record_id = manual_timeline_records.id))`

/** Newest day first. */
export async function listManualTimelineRecords(): Promise<ManualTimelineRecord[]> {
  const db = await getDb()
  const { records, medications, attachments } = await readTogether({
    records: db.all<RecordRow>(
      `${RECORDS} WHERE ${IS_SHOWN} ORDER BY record_date DESC, created_at DESC, id DESC`,
    ),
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

export function createManualTimelineRecord(input: ManualTimelineRecordInput) {
  return saveRecord(captureAccountSession(), null, () => input)
}

/**
 * Puts the input, or what an edit makes of the record as it stands by then, in place of all that the record holds. A
 * plan made by itself is the person's from then on.
 */
export function updateManualTimelineRecord(
  id: string,
  input: ManualTimelineRecordInput | ((stored: ManualTimelineRecord) => ManualTimelineRecordInput),
) {
  const edit = typeof input === 'function' ? input : () => input
  // One that is gone fails to be read.
  return saveRecord(captureAccountSession(), id, (stored) => edit(stored!))
}

async function saveRecord(
  session: AccountSession,
  storedId: string | null,
  edit: (stored: ManualTimelineRecord | null) => ManualTimelineRecordInput,
): Promise<ManualTimelineRecord> {
  async function readAndEdit(db: Sql) {
    const before = storedId === null ? null : await readExisting(db, storedId)
    const content = normalizeManualRecordInput(edit(before), todayISO())
    const keptIds = content.attachmentOrder.flatMap(({ attachmentId }) => attachmentId || [])
    assertOwnImages(before, keptIds)
    return { before, content, keptIds }
  }
  const planned = await readAndEdit(await getDb())
  assertAccountSession(session)

  const id = storedId ?? `manual-timeline-record-${newId()}`
  const sourceUris = planned.content.attachmentOrder.flatMap(({ sourceUri }) => sourceUri || [])
  const copies = await copyImagesIn(session.userId!, id, sourceUris)
  const save = changeRecord(session, async (tx) => {
    // While the pictures were copied, sync may have changed the record.
    const { before, content, keptIds } = await readAndEdit(tx)
    const { attachmentOrder } = content
    const own = before?.attachments ?? []
    const newImages = copies.values()
    const images = attachmentOrder.map(({ attachmentId }) =>
      attachmentId ? findRow(own, 'id', attachmentId) : newImages.next().value,
    )

    if (content.type === 'medication_plan') {
      const hadThisPlan = before?.type === content.type && before.date === content.date
      if (!hadThisPlan) await assertNoOtherPlan(tx, id, content.date)
      await tx.run('DELETE FROM manual_timeline_medication_suppressions WHERE record_date = ?', [
        content.date,
      ])
    }
    const times = { createdAt: before?.createdAt ?? nowISO(), updatedAt: nowISO() }
    await writeRecordRow(tx, { ...content, ...times, id })
    await tx.run('DELETE FROM manual_timeline_medications WHERE record_id = ?', [id])
    await insertMedicationLines(tx, id, await withLineIds(tx, content.medications), times)
    await tx.run('DELETE FROM manual_timeline_attachments WHERE record_id = ?', [id])
    await tx.run(
      `INSERT INTO manual_timeline_attachments (id, record_id, image_uri, position, created_at, updated_at)
        SELECT value ->> 'id', ?, value ->> 'imageUri', key, value ->> 'createdAt', ? FROM json_each(?)`,
      [id, times.updatedAt, JSON.stringify(images)],
    )
    return {
      record: await readExisting(tx, id),
      removed: own
        .filter((image) => !keptIds.includes(image.id))
        .map(({ imageUri }) => ({ uri: imageUri })),
    }
  })
  const { record, removed } = await save.catch(async (error) => {
    await removeCopies(copies)
    throw error
  })
  await letGoOfImages(removed, session.userId)
  for (const { imageUri } of copies) markCloudBackupAssetsDirty(session.userId, imageUri)
  requestCloudBackupSync(session.userId)
  return record
}

async function readExisting(db: Sql, id: string) {
  const record = await readRecord(db, id)
  if (!record) throw new Error('MANUAL_TIMELINE_RECORD_NOT_FOUND')
  return record
}

function assertOwnImages(record: ManualTimelineRecord | null, imageIds: readonly string[]) {
  const ownIds = idsOf(record?.attachments ?? [])
  if (!imageIds.every((id) => ownIds.includes(id))) {
    throw new Error('MANUAL_TIMELINE_ATTACHMENT_NOT_FOUND')
  }
}

async function assertNoOtherPlan(tx: Sql, id: string, date: string) {
  const other = await tx.first(
    `SELECT 1 FROM manual_timeline_records
      WHERE record_type = 'medication_plan' AND record_date = ? AND id <> ? AND ${IS_SHOWN}`,
    [date, id],
  )
  if (other) throw new Error('MANUAL_TIMELINE_MEDICATION_PLAN_DATE_DUPLICATE')
}

async function writeRecordRow(tx: Sql, record: RecordRow) {
  await tx.run(
    `INSERT INTO manual_timeline_records (id, record_type, record_date, title, hospital_name,
        department_name, doctor_name, examination_notes, notes, created_at, updated_at)
      VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)
      ON CONFLICT (id) DO UPDATE SET
        record_type = excluded.record_type,
        record_date = excluded.record_date,
        auto_generated_from_medical_records = 0,
        title = excluded.title,
        hospital_name = excluded.hospital_name,
        department_name = excluded.department_name,
        doctor_name = excluded.doctor_name,
        examination_notes = excluded.examination_notes,
        notes = excluded.notes,
        updated_at = excluded.updated_at`,
    [
      record.id,
      record.type,
      record.date,
      record.title,
      record.hospitalName,
      record.departmentName,
      record.doctorName,
      record.examinationNotes,
      record.notes,
      record.createdAt,
      record.updatedAt,
    ],
  )
}

/** A line keeps its id, unless another phone has deleted it meanwhile. */
async function withLineIds<Line extends { id?: string }>(tx: Sql, lines: readonly Line[]) {
  const keptIds = lines.flatMap(({ id }) => id ?? [])
  const unspent = await findUnspentIds(tx, 'manual_timeline_medications', keptIds)
  return lines.map((line) => ({ ...line, id: line.id && unspent(line.id) }))
}

/** Once the person has deleted a plan made by itself, no other is made for that day. */
export async function deleteManualTimelineRecord(id: string) {
  const session = captureAccountSession()
  await withCloudBackupDeletionIntent(session.userId, 'manual_timeline_record', id, async () => {
    const images = await changeRecord(session, async (tx) => {
      const deleted = await tx.first<{ type: string; date: string; isAutomatic: number }>(
        `DELETE FROM manual_timeline_records WHERE id = ?
          RETURNING record_type AS type, record_date AS date,
            auto_generated_from_medical_records AS isAutomatic`,
        [id],
      )
      if (!deleted) throw new Error('MANUAL_TIMELINE_RECORD_NOT_FOUND')
      if (deleted.type === 'medication_plan' && deleted.isAutomatic) {
        await tx.run(
          `INSERT OR REPLACE INTO manual_timeline_medication_suppressions (record_date, created_at)
            VALUES (?, ?)`,
          [deleted.date, nowISO()],
        )
      }
      await tx.run('DELETE FROM manual_timeline_medications WHERE record_id = ?', [id])
      return tx.all<{ uri: string }>(
        'DELETE FROM manual_timeline_attachments WHERE record_id = ? RETURNING image_uri AS uri',
        [id],
      )
    })
    await letGoOfImages(images, session.userId)
  })
}

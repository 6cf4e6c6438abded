import { normalizeBodySignalEntryValue } from '@/body-signals/signal-entries'
import { type CheckInRow, readCheckIn, readDayRow, writeDayRow } from '@/check-in/check-in-store'
import {
  type DailyRecordChanges,
  type DailyRecordNewPhoto,
  type DailyRecordPhoto,
  type DailyRecordSnapshot,
  hasSymptomContent,
  isValidRecordDate,
} from '@/check-in/day/daily-record'
import { mergeSymptoms } from '@/check-in/merge-symptoms'
import type { Sql } from '@/platform/database.types'
import { assertAccountSession, captureAccountSession } from '@/store/account-session'
import { requestCloudBackupSync } from '@/store/backup-signals'
import { withCloudBackupDeletionIntent } from '@/store/deletion-intents'
import { newId, nowISO, todayISO } from '@/store/ids-and-times'
import { mergeNotes } from '@/store/merge-edits'
import { changeRecord } from '@/store/record-change'
import { mergeCheckInMedicationJson } from '@/store/record-patch'
import { findRow } from '@/store/row-look-up'
import { isRecord } from '@/store/stored-json'

interface SignalRow {
  signalId: string
  value: string
  note: string | null
}

/** Everything that the day holds, once all saves before have ended. */
export async function loadDailyRecord(date: string): Promise<DailyRecordSnapshot> {
  const session = captureAccountSession()
  assertRecordDate(date)
  const [row, signals, photos] = await changeRecord(session, async (tx) => [
    await readDayRow(tx, date),
    await tx.all<SignalRow>(
      `SELECT signal_id AS signalId, value_json AS value, note FROM body_signal_entries
        WHERE date = ? ORDER BY id`,
      [date],
    ),
    await readPhotos(tx, date),
  ])
  const userId = session.userId!
  try {
    return {
      userId,
      date,
      checkIn: row && readWhole(row),
      signals: signals.map(readSignal),
      photos,
    }
  } catch (cause) {
    throw new Error('RECORD_UNREADABLE', { cause })
  }
}

/** Lays the changes over what the day holds by now: all of them or, when one is refused, none. */
export async function saveDailyRecord(snapshot: DailyRecordSnapshot, changes: DailyRecordChanges) {
  const { userId, date } = snapshot
  const session = captureAccountSession()
  assertAccountSession(session, userId)
  assertRecordDate(date)
  let isSaved = false
  try {
    await withCloudBackupDeletionIntent(userId, 'daily_checkin', date, async () => {
      await changeRecord(session, (tx) => writeChanges(tx, snapshot, changes))
      isSaved = true
    })
  } catch (error) {
    // What fails after the day was written must not have the person write it again.
    if (!isSaved) throw error
    requestCloudBackupSync(userId)
  }
}

async function writeChanges(tx: Sql, snapshot: DailyRecordSnapshot, changes: DailyRecordChanges) {
  const { date } = snapshot
  const now = nowISO()
  const row = await readDayRow(tx, date)
  await writeSignals(tx, snapshot, changes.signals ?? {}, now)
  await writePhotos(tx, date, changes, now)

  const day = {
    date,
    medications: mergeMedications(snapshot, row, changes.medications),
    symptoms: mergeAnswers(snapshot, row, changes.symptoms),
    note: mergeNote(snapshot, row, changes.note),
    updated_at: now,
  }
  const isEmpty =
    JSON.parse(day.medications).length === 0 &&
    !hasSymptomContent(JSON.parse(day.symptoms)) &&
    day.note === null &&
    !(await holdsSignalsOrPhotos(tx, date))
  if (isEmpty) await tx.run('DELETE FROM daily_checkins WHERE date = ?', [date])
  else await writeDayRow(tx, row, day)
}

function mergeMedications(
  { checkIn }: DailyRecordSnapshot,
  row: CheckInRow | null,
  edited: DailyRecordChanges['medications'],
) {
  const stored = row?.medications ?? '[]'
  if (!edited) return stored
  const isValid = edited.every(
    ({ name, takenPills }) => name.trim() && takenPills >= 0 && takenPills <= 100_000,
  )
  if (!isValid) throw new Error('RECORD_MEDICATION_INVALID')
  const base = JSON.stringify(checkIn?.medications ?? [])
  return mergeCheckInMedicationJson(base, stored, JSON.stringify(edited))
}

function mergeAnswers(
  { checkIn }: DailyRecordSnapshot,
  row: CheckInRow | null,
  edited: DailyRecordChanges['symptoms'],
) {
  const stored = row?.symptoms ?? '{}'
  if (!edited) return stored
  return JSON.stringify(mergeSymptoms(checkIn?.symptoms ?? {}, JSON.parse(stored), edited))
}

function mergeNote({ checkIn }: DailyRecordSnapshot, row: CheckInRow | null, edited?: string) {
  const stored = row?.note ?? null
  return edited === undefined
    ? stored
    : mergeNotes(checkIn?.note ?? null, stored, edited.trim() || null)
}

async function writeSignals(
  tx: Sql,
  { date, signals: found }: DailyRecordSnapshot,
  signals: NonNullable<DailyRecordChanges['signals']>,
  now: string,
) {
  for (const [signalId, entry] of Object.entries(signals)) {
    if (!entry) {
      await tx.run('DELETE FROM body_signal_entries WHERE date = ? AND signal_id = ?', [
        date,
        signalId,
      ])
      continue
    }
    const value = normalizeBodySignalEntryValue(signalId, entry.value)
    if (!value) throw new Error('RECORD_SIGNAL_INVALID')
    const stored = await tx.first<{ note: string | null }>(
      'SELECT note FROM body_signal_entries WHERE date = ? AND signal_id = ?',
      [date, signalId],
    )
    const before = findRow(found, 'signalId', signalId)?.note || null
    const note = mergeNotes(before, stored?.note ?? null, entry.note?.trim() || null)
    await tx.run(
      `INSERT INTO body_signal_entries
          (id, date, signal_id, kind, value_json, note, created_at, updated_at)
        VALUES (?1, ?2, ?3, ?4, ?5, ?6, ?7, ?7)
        ON CONFLICT (date, signal_id) DO UPDATE SET kind = excluded.kind,
          value_json = excluded.value_json, note = excluded.note, updated_at = excluded.updated_at`,
      [newId(), date, signalId, value.kind, JSON.stringify(value), note, now],
    )
  }
}

async function writePhotos(
  tx: Sql,
  date: string,
  { addedPhotos = [], removedPhotoIds = [], photoCaptions = {} }: DailyRecordChanges,
  now: string,
) {
  for (const id of removedPhotoIds) {
    const { changes } = await tx.run('DELETE FROM photos WHERE id = ? AND check_in_date = ?', [
      id,
      date,
    ])
    if (changes === 0) throw new Error('RECORD_PHOTO_INVALID')
  }
  for (const [id, caption] of Object.entries(photoCaptions)) {
    await tx.run(
      'UPDATE photos SET caption = ?, updated_at = ? WHERE id = ? AND check_in_date = ?',
      [caption.trim() || null, now, id, date],
    )
  }
  for (const photo of addedPhotos) await insertPhoto(tx, date, photo, now)
}

function insertPhoto(tx: Sql, date: string, photo: DailyRecordNewPhoto, now: string) {
  return tx.run(
    `INSERT INTO photos (id, check_in_date, uri, captured_at, caption, created_at, updated_at)
      VALUES (?1, ?2, ?3, ?4, ?5, ?6, ?6)`,
    [newId(), date, photo.uri, photo.capturedAt, photo.caption, now],
  )
}

function readPhotos(tx: Sql, date: string) {
  return tx.all<DailyRecordPhoto>(
    `SELECT id, uri, thumb_uri AS thumbUri, caption FROM photos
      WHERE check_in_date = ? ORDER BY id`,
    [date],
  )
}

async function holdsSignalsOrPhotos(tx: Sql, date: string) {
  const answer = await tx.first<{ holds: number }>(
    `SELECT EXISTS (SELECT 1 FROM body_signal_entries WHERE date = ?1)
      OR EXISTS (SELECT 1 FROM photos WHERE check_in_date = ?1) AS holds`,
    [date],
  )
  return answer!.holds === 1
}

function assertRecordDate(date: string) {
  if (!isValidRecordDate(date, todayISO())) throw new Error('RECORD_DATE_INVALID')
}

/** Fails where the form could not show what is stored, and so might write over it. */
function readWhole(row: CheckInRow) {
  const checkIn = readCheckIn(row)
  const isReadable =
    isRecord(checkIn.symptoms) &&
    checkIn.medications.every(
      ({ name, medicationId, takenPills }) =>
        typeof name === 'string' &&
        typeof medicationId === 'string' &&
        typeof takenPills === 'number',
    )
  if (!isReadable) throw new Error('RECORD_SHAPE_UNKNOWN')
  return checkIn
}

function readSignal({ signalId, value: text, note }: SignalRow) {
  const value = JSON.parse(text)
  if (!isRecord(value) || !('kind' in value)) throw new Error('RECORD_SHAPE_UNKNOWN')
  return { signalId, value, note }
}

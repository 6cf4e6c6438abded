import type { SignalLevel } from '@/body-signals/preset-signals'
import {
  customBodySignalSnapshotForValue,
  customBodySignalValueSnapshot,
  normalizeSignalLevels,
} from '@/body-signals/signal-levels'
import type { CheckInSymptoms } from '@/check-in/check-in-symptoms'
import type { Sql } from '@/platform/database.types'
import { captureAccountSession } from '@/store/account-session'
import { changesSince } from '@/store/changes-since'
import { withCloudBackupDeletionIntent } from '@/store/deletion-intents'
import { newId, nowISO } from '@/store/ids-and-times'
import { getDb } from '@/store/local-db'
import { changeRecord } from '@/store/record-change'
import { isRecord, parseStoredJson } from '@/store/stored-json'

/** A signal that the person thought of, with two to four levels of their own words. */
export interface CustomBodySignal {
  id: string
  name: string
  options: SignalLevel[]
  /** Whether the check-in asks for it. */
  isActive: boolean
  sortOrder: number
  createdAt: string
  updatedAt: string
}

export interface CustomBodySignalInput {
  /** None for a new signal. */
  id?: string
  name: string
  options: readonly { label: string }[]
  isActive?: boolean
}

interface SignalRow {
  id: string
  name: string
  options: string
  is_active: number
  sort_order: number
  created_at: string
  updated_at: string
}

const COLUMNS = 'id, name, options, is_active, sort_order, created_at, updated_at'

export async function listCustomBodySignals(activeOnly = false): Promise<CustomBodySignal[]> {
  const db = await getDb()
  const rows = await db.all<SignalRow>(
    `SELECT ${COLUMNS} FROM custom_body_signals ${activeOnly ? 'WHERE is_active = 1' : ''}
      ORDER BY sort_order, created_at`,
  )
  return rows.map(readSignal)
}

/** Of a stored signal, writes what differs from it as the person found it, if that is given. */
export async function saveCustomBodySignal(
  input: CustomBodySignalInput,
  found?: CustomBodySignalInput,
) {
  const session = captureAccountSession()
  return changeRecord(session, async (tx) => {
    const stored = input.id ? await findSignal(tx, input.id) : null
    const edited = stored && found ? { ...stored, ...changesSince(found, input) } : input
    const name = edited.name.trim()
    if (!name) throw new Error('BODY_SIGNAL_NAME_REQUIRED')
    const options = JSON.stringify(normalizeSignalLevels(edited.options))
    const isActive = edited.isActive === false ? 0 : 1
    const now = nowISO()
    if (!stored) {
      const id = newId()
      await tx.run(
        `INSERT INTO custom_body_signals
            (id, name, kind, options, is_active, sort_order, created_at, updated_at)
          SELECT ?1, ?2, 'scale', ?3, ?4, coalesce(max(sort_order) + 1, 0), ?5, ?5
            FROM custom_body_signals`,
        [id, name, options, isActive, now],
      )
      return findSignal(tx, id)
    }
    await keepEarlierMeanings(tx, stored)
    await tx.run(
      `UPDATE custom_body_signals SET name = ?, kind = 'scale', options = ?, is_active = ?, updated_at = ?
        WHERE id = ?`,
      [name, options, isActive, now, stored.id],
    )
    return findSignal(tx, stored.id)
  })
}

export async function setCustomBodySignalActive(id: string, isActive: boolean) {
  const session = captureAccountSession()
  await changeRecord(session, (tx) =>
    tx.run('UPDATE custom_body_signals SET is_active = ?, updated_at = ? WHERE id = ?', [
      isActive ? 1 : 0,
      nowISO(),
      id,
    ]),
  )
}

/** Deletes the signal and all that was recorded of it. */
export async function deleteCustomBodySignal(id: string) {
  const session = captureAccountSession()
  await withCloudBackupDeletionIntent(session.userId, 'body_signal', id, () =>
    changeRecord(session, async (tx) => {
      await tx.run('DELETE FROM custom_body_signals WHERE id = ?', [id])
      await tx.run('DELETE FROM body_signal_entries WHERE signal_id = ?', [id])
      await forgetRecordedLevels(tx, id)
    }),
  )
}

async function findSignal(tx: Sql, id: string) {
  const row = await tx.first<SignalRow>(`SELECT ${COLUMNS} FROM custom_body_signals WHERE id = ?`, [
    id,
  ])
  if (!row) throw new Error('BODY_SIGNAL_NOT_FOUND')
  return readSignal(row)
}

function readSignal(row: SignalRow): CustomBodySignal {
  return {
    id: row.id,
    name: row.name,
    options: normalizeSignalLevels(parseStoredJson(row.options) ?? []),
    isActive: row.is_active === 1,
    sortOrder: row.sort_order,
    createdAt: row.created_at,
    updatedAt: row.updated_at,
  }
}

/** Writes beside each recorded level what it meant, before the signal gets other levels. */
function keepEarlierMeanings(tx: Sql, signal: CustomBodySignal) {
  const { id } = signal
  return changeCheckIns(tx, id, (symptoms) => {
    const value = symptoms.custom?.[id]
    const kept = isRecord(symptoms.customSignalSnapshots) ? symptoms.customSignalSnapshots : {}
    if (customBodySignalSnapshotForValue(kept, id, value)) return false
    const snapshot = customBodySignalValueSnapshot(signal, value)
    if (!snapshot) return false
    symptoms.customSignalSnapshots = { ...kept, [id]: snapshot }
    return true
  })
}

function forgetRecordedLevels(tx: Sql, id: string) {
  const forgetIn = (symptoms: CheckInSymptoms, map: 'custom' | 'customSignalSnapshots') => {
    const byId = symptoms[map]
    if (!isRecord(byId) || !(id in byId)) return false
    delete byId[id]
    if (Object.keys(byId).length === 0) delete symptoms[map]
    return true
  }
  return changeCheckIns(
    tx,
    id,
    (symptoms) => {
      const hadLevel = forgetIn(symptoms, 'custom')
      return forgetIn(symptoms, 'customSignalSnapshots') || hadLevel
    },
    nowISO(),
  )
}

/** Writes those check-ins that mention the signal and that the change says it has changed. */
async function changeCheckIns(
  tx: Sql,
  signalId: string,
  change: (symptoms: CheckInSymptoms) => boolean,
  updatedAt: string | null = null,
) {
  const days = await tx.all<{ id: string; symptoms: string }>(
    'SELECT id, symptoms FROM daily_checkins WHERE instr(symptoms, ?)',
    [JSON.stringify(signalId)],
  )
  const changed = days.flatMap((day) => {
    const symptoms = parseStoredJson(day.symptoms)
    return isRecord(symptoms) && change(symptoms) ? [[day.id, JSON.stringify(symptoms)]] : []
  })
  if (changed.length === 0) return
  await tx.run(
    `UPDATE daily_checkins SET symptoms = day.value ->> 1, updated_at = coalesce(?2, updated_at)
      FROM json_each(?1) AS day WHERE daily_checkins.id = day.value ->> 0`,
    [JSON.stringify(changed), updatedAt],
  )
}

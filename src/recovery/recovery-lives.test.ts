import { expect, test, vi } from 'vitest'
import type { Sql } from '@/platform/database.types'
import { keyValue } from '@/platform/key-value'
import { letAppDieAfter } from '@/recovery/dying-opening.fixture'
import {
  add,
  leaveFile,
  makeAccount,
  openRecord,
  withoutRecovery,
} from '@/recovery/older-files.fixture'
import { LEGACY_SHARED_DB_COPY_TABLES } from '@/recovery/recovered-tables'
import {
  assertLegacyRecoveryAllowsBackup,
  getLegacyRecoveryStatus,
} from '@/store/legacy-recovery-status'
import { clearCurrentUser, deleteLocalUserDatabase } from '@/store/local-db'
import { provideOpeningSteps } from '@/store/opening-steps'
import { withDatabase } from '@/store/record-copies'

const MADE = { created_at: '2020-01-01T08:00:00Z', updated_at: '2020-01-01T08:00:00Z' }
const LIVES = Number(process.env.LIVES ?? 12)

/** A record of an earlier version, beside it one of a still earlier one, and one from before the account. */
async function leaveFiles(file: string) {
  const plan = { record_type: 'medication_plan', record_date: '2020-01-01', ...MADE }
  const fillOlder = async (db: Sql) => {
    await add(db, 'lab_reports', { id: 'r1', server_id: 's1' })
    await add(db, 'lab_reports', { id: 'r2', server_id: 's2' })
    for (let n = 0; n < 150; n += 1) {
      await add(db, 'observations', {
        id: `o${n}`,
        indicator_name_zh: '补体C3',
        observed_at: '2020-01-01',
        normalized_value: n / 7,
        source_report_id: n % 2 ? 'r1' : 's2',
      })
    }
    await add(db, 'medications', { id: 'm1', name: '羟氯喹', times: '["08:00"]', reminder: 1 })
    await add(db, 'medications', { id: 'm2', name: '泼尼松', times: '["08:00"]', reminder: 1 })
    await add(db, 'daily_checkins', { id: 'd1', date: '2020-01-01', note: 'older', ...MADE })
  }
  await leaveFile(
    file,
    (db) => add(db, 'lab_reports', { id: 'now', server_id: 's1', hospital_name: 'mine' }),
    11,
  )
  await leaveFile(`${file}.before-schema-v9.bak`, fillOlder, 8)
  await leaveFile(`${file}.before-schema-v8.bak`, async (db) => {
    await fillOlder(db)
    await add(db, 'manual_timeline_records', { id: 'p1', ...plan })
    await add(db, 'manual_timeline_medications', {
      id: 'l1',
      record_id: 'p1',
      name: '羟氯喹',
      position: 0,
      ...MADE,
    })
  })
}

const readRecord = async (db: Sql) =>
  Object.fromEntries(
    await Promise.all(
      LEGACY_SHARED_DB_COPY_TABLES.map(async (table) => [
        table,
        await db.all(`SELECT * FROM ${table} ORDER BY 1`),
      ]),
    ),
  )

test(
  'an app that ends anywhere in the recovery finds the record as it was, and goes on from there',
  async () => {
    const reference = makeAccount()
    await leaveFiles(reference.file)
    const whole = letAppDieAfter(Infinity)
    const undisturbed = await openRecord(reference.userId)
    const { done } = whole.restart()
    const expected = await readRecord(undisturbed)
    expect(expected.observations).toHaveLength(150)
    expect(expected.manual_timeline_medications).toHaveLength(1)
    await deleteLocalUserDatabase(reference.userId)

    for (let life = 0; life < LIVES; life += 1) {
      const { userId, file } = makeAccount()
      await leaveFiles(file)
      const death = letAppDieAfter(Math.floor((done * life) / LIVES))
      await openRecord(userId).catch(() => {})
      death.restart()
      clearCurrentUser()
      const mine = await withDatabase(file, (db) =>
        db.all("SELECT id, hospital_name AS hospital FROM lab_reports WHERE id = 'now'"),
      )
      expect(mine).toEqual([{ id: 'now', hospital: 'mine' }])
      const db = await openRecord(userId)
      expect(await readRecord(db)).toEqual(expected)
      await deleteLocalUserDatabase(userId)
    }
  },
  60_000 + LIVES * 1000,
)

test.each([0, 5, 20])(
  'a record with room for %i pages more opens as it was, and the rest comes once there is room',
  async (pages) => {
    const { userId, file } = makeAccount()
    await leaveFiles(file)
    provideOpeningSteps(withoutRecovery)
    await (await openRecord(userId)).exec('PRAGMA wal_checkpoint(TRUNCATE)')
    makeAccount()
    await withDatabase(file, async (db) => {
      const size = await db.first<{ page_count: number }>('PRAGMA page_count')
      await db.exec(`PRAGMA max_page_count = ${size!.page_count + pages}`)
      const full = await openRecord(userId)
      expect(
        await full.first("SELECT hospital_name AS name FROM lab_reports WHERE id = 'now'"),
      ).toEqual({ name: 'mine' })
      expect(await full.first('PRAGMA integrity_check')).toEqual({ integrity_check: 'ok' })
      expect(() => assertLegacyRecoveryAllowsBackup(userId)).toThrow('LEGACY_RECOVERY_INCOMPLETE')
      await db.exec('PRAGMA max_page_count = 1000000')
    })
    const db = await openRecord(userId)
    assertLegacyRecoveryAllowsBackup(userId)
    expect(await db.first('SELECT count(*) AS count FROM observations')).toEqual({ count: 150 })
  },
)

test('who signs out meanwhile finds all of it at the next sign-in', async () => {
  const { userId, file } = makeAccount()
  await leaveFiles(file)
  // It is asked for what the person deleted, right before the files are read.
  vi.spyOn(keyValue, 'get').mockImplementationOnce(async () => {
    clearCurrentUser()
    return null
  })
  await expect(openRecord(userId)).rejects.toThrow('LOCAL_DB_SESSION_CHANGED_DURING_OPEN')
  const db = await openRecord(userId)
  expect(getLegacyRecoveryStatus(userId)?.phase).toBe('complete')
  expect(await db.first('SELECT count(*) AS count FROM observations')).toEqual({ count: 150 })
})

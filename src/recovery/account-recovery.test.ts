import { expect, test, vi } from 'vitest'
import { databases } from '@/platform/database'
import type { Database, Sql } from '@/platform/database.types'
import { keyValue } from '@/platform/key-value'
import {
  add,
  filesOf,
  leaveFile,
  loseRecord,
  makeAccount,
  openRecord,
} from '@/recovery/older-files.fixture'
import { damage } from '@/store/damaged-file.fixture'
import { cloudBackupDeletionIntentKey } from '@/store/deletion-intents'
import {
  assertLegacyRecoveryAllowsBackup,
  getLegacyRecoveryStatus,
} from '@/store/legacy-recovery-status'
import { withDatabase } from '@/store/record-copies'

const COMPLETE = { phase: 'complete', unresolved: 0, lasting: 0 }
const OWN_COPY = '.legacy-v5.bak'

const note = (db: Sql, date: string, text = date) =>
  add(db, 'daily_checkins', {
    id: `day-${date}`,
    date,
    note: text,
    updated_at: `${date}T20:00:00Z`,
  })
const notes = async (db: Sql) => {
  const rows = await db.all<{ note: string }>('SELECT note FROM daily_checkins ORDER BY date')
  return rows.map((row) => row.note)
}

test('a new account has nothing to recover, and takes no copy of itself', async () => {
  const { userId, file } = makeAccount()
  await openRecord(userId)
  expect(getLegacyRecoveryStatus(userId)).toEqual(COMPLETE)
  expect(await filesOf(file)).toEqual([''])
  expect(JSON.parse((await keyValue.get(`legacy_recovery_status_v5:${userId}`))!)).toEqual({
    version: 5,
    phase: 'complete',
    rows: 0,
    unresolved: 0,
  })
})

test('a record is copied once; after that, a start opens no older file and writes nothing', async () => {
  const { userId, file } = makeAccount()
  await leaveFile(file, (db) => note(db, '2024-05-01'))
  await leaveFile(`${file}.before-schema-v9.bak`, (db) => note(db, '2023-05-01'), 18)
  const db = await openRecord(userId)
  expect(await notes(db)).toEqual(['2023-05-01', '2024-05-01'])
  expect(await filesOf(file)).toEqual(['', '.before-schema-v9.bak', OWN_COPY])

  await db.exec('PRAGMA wal_checkpoint(TRUNCATE)')
  for (const copy of ['.before-schema-v9.bak', OWN_COPY]) await damage(file + copy, 0)
  await openRecord(userId)
  expect(getLegacyRecoveryStatus(userId)).toEqual(COMPLETE)
  expect(await db.first('PRAGMA wal_checkpoint')).toMatchObject({ log: 0 })
})

test.each([
  ['a whole copy', async () => {}],
  [
    'one that was cut off before it was sealed',
    (copy: Database) => copy.exec('DROP TABLE legacy_recovery_snapshot_seal'),
  ],
])('when the record is gone, %s beside it is read', async (_, change) => {
  const { userId, file } = makeAccount()
  await leaveFile(file, async (db) => {
    await note(db, '2024-05-01')
    await add(db, 'medications', { id: 'm1', name: '羟氯喹', reminder: 1 })
  })
  await loseRecord(await openRecord(userId))
  await withDatabase(file + OWN_COPY, change)
  const db = await openRecord(userId)
  expect(await notes(db)).toEqual(['2024-05-01'])
  // Nobody knows how old it is.
  expect(await db.all('SELECT name, reminder FROM medications')).toEqual([
    { name: '羟氯喹', reminder: 0 },
  ])
  await openRecord(userId)
  expect(getLegacyRecoveryStatus(userId)).toEqual(COMPLETE)
})

test('when the record is gone and its copy damaged, other files are read, and a backup may fill the rest', async () => {
  const { userId, file } = makeAccount()
  await leaveFile(file, (db) => note(db, '2024-05-01'))
  await loseRecord(await openRecord(userId))
  await damage(file + OWN_COPY, 0)
  await leaveFile(`${file}.before-schema-v9.bak`, (db) => note(db, '2023-05-01'), 8)
  expect(await notes(await openRecord(userId))).toEqual(['2023-05-01'])
  assertLegacyRecoveryAllowsBackup(userId)
})

test('what is deleted after a failed recovery doesn’t come back from the copy that the update took', async () => {
  const { userId, file } = makeAccount()
  await leaveFile(file, async (db) => {
    await note(db, '2024-05-01')
    await add(db, 'visit_notes', { id: 'n1', visited_at: '', created_at: '', updated_at: '' })
    await db.exec('PRAGMA user_version = 17')
  })
  const { open } = databases
  const opening = vi.spyOn(databases, 'open').mockImplementation((name) => {
    if (name.endsWith(OWN_COPY)) throw new Error('database or disk is full')
    return open(name)
  })
  const db = await openRecord(userId)
  expect(getLegacyRecoveryStatus(userId)?.errorCode).toBe('LEGACY_RECOVERY_IO_FAILED')
  await db.exec('DELETE FROM visit_notes')
  opening.mockRestore()
  await openRecord(userId)
  expect(getLegacyRecoveryStatus(userId)).toEqual(COMPLETE)
  expect(await db.all('SELECT * FROM visit_notes')).toEqual([])
})

test('a file for whose copy the phone has no room is read once it has', async () => {
  const { userId, file } = makeAccount()
  await leaveFile(`${file}.before-schema-v9.bak`, (db) => note(db, '2023-05-01'), 8)
  const { open } = databases
  const opening = vi.spyOn(databases, 'open').mockImplementation(async (name) => {
    const db = await open(name)
    if (name.endsWith('.migrated.bak')) await db.exec('PRAGMA max_page_count = 2')
    return db
  })
  expect(await notes(await openRecord(userId))).toEqual([])
  opening.mockRestore()
  expect(await notes(await openRecord(userId))).toEqual(['2023-05-01'])
  expect(getLegacyRecoveryStatus(userId)).toEqual(COMPLETE)
})

test('a file that is none, and a damaged table, keep nothing else from the person', async () => {
  const { userId, file } = makeAccount()
  await leaveFile(`${file}.before-schema-v9.bak`, (db) => note(db, '2021-05-01'), 8)
  await damage(`${file}.before-schema-v9.bak`, 0)
  await leaveFile(
    `${file}.before-schema-v8.bak`,
    async (db) => {
      await note(db, '2022-05-01')
      await add(db, 'lab_reports', { id: 'r1', server_id: 's1' })
    },
    7,
  )
  const [page] = await withDatabase(`${file}.before-schema-v8.bak`, (db) =>
    db.all<{ rootpage: number }>("SELECT rootpage FROM sqlite_master WHERE name = 'lab_reports'"),
  )
  await damage(`${file}.before-schema-v8.bak`, page!.rootpage - 1)
  await leaveFile(`${file}.before-schema-v7.bak`, (db) => note(db, '2023-05-01'), 6)

  const db = await openRecord(userId)
  expect(await notes(db)).toEqual(['2022-05-01', '2023-05-01'])
  expect(getLegacyRecoveryStatus(userId)).toEqual({
    phase: 'incomplete',
    unresolved: 2,
    lasting: 2,
  })
  assertLegacyRecoveryAllowsBackup(userId)
  expect(await filesOf(file)).not.toContain('.migrated.bak')
})

test('of a day that several files tell, the version edited last comes back', async () => {
  const { userId, file } = makeAccount()
  for (const [version, hour] of [
    [9, 10],
    [8, 12],
    [7, 11],
  ]) {
    await leaveFile(`${file}.before-schema-v${version}.bak`, (db) =>
      add(db, 'daily_checkins', {
        id: `day-${hour}`,
        date: '2023-05-01',
        note: `at ${hour}`,
        updated_at: `2023-05-01T${hour}:00:00Z`,
      }),
    )
  }
  expect(await notes(await openRecord(userId))).toEqual(['at 12'])
})

test('a half-written copy is made anew', async () => {
  const { userId, file } = makeAccount()
  await leaveFile(file, (db) => note(db, '2024-05-01'))
  await leaveFile(file + OWN_COPY, (db) => note(db, '2023-05-01'))
  await damage(file + OWN_COPY, 0)
  await openRecord(userId)
  expect(getLegacyRecoveryStatus(userId)).toEqual(COMPLETE)
  expect(await withDatabase(file + OWN_COPY, notes)).toEqual(['2024-05-01'])
})

test('a damaged record opens, and takes the place of no copy', async () => {
  const { userId, file } = makeAccount()
  await leaveFile(file, (db) =>
    db.exec(`
      INSERT INTO daily_checkins (id, date, note) VALUES ('d1', '2024-05-01', 'kept');
      CREATE TABLE moods (mood INTEGER CHECK (mood > 0));
      PRAGMA ignore_check_constraints = ON;
      INSERT INTO moods VALUES (-1);`),
  )
  await leaveFile(file + OWN_COPY, (db) => note(db, '2023-05-01'))
  const db = await openRecord(userId)
  expect(await notes(db)).toEqual(['kept'])
  expect(await withDatabase(file + OWN_COPY, notes)).toEqual(['2023-05-01'])
  expect(getLegacyRecoveryStatus(userId)?.errorCode).toBe('LEGACY_SNAPSHOT_INVALID')
  expect(() => assertLegacyRecoveryAllowsBackup(userId)).toThrow('LEGACY_RECOVERY_INCOMPLETE')
})

test('a reference that was broken before is left as it is', async () => {
  const { userId, file } = makeAccount()
  await leaveFile(file, (db) =>
    db.exec(`INSERT INTO visit_note_jots (id, visit_note_id, content, created_at, updated_at)
      VALUES ('j1', 'gone', 'kept', '', '')`),
  )
  await leaveFile(`${file}.before-schema-v9.bak`, (db) => note(db, '2023-05-01'), 8)
  expect(await notes(await openRecord(userId))).toEqual(['2023-05-01'])
  expect(getLegacyRecoveryStatus(userId)?.errorCode).toBeUndefined()
})

test.each([
  ['{"intents":{}}', 'LEGACY_DELETION_STATE_INVALID'],
  ['{', 'LEGACY_RECOVERY_IO_FAILED'],
])('nothing comes back while deletions read %s', async (deletions, code) => {
  const { userId, file } = makeAccount()
  await leaveFile(`${file}.before-schema-v9.bak`, (db) => note(db, '2023-05-01'), 8)
  await keyValue.set(cloudBackupDeletionIntentKey(userId), deletions)
  expect(await notes(await openRecord(userId))).toEqual([])
  expect(getLegacyRecoveryStatus(userId)).toEqual({
    phase: 'incomplete',
    unresolved: 1,
    errorCode: code,
  })
  await keyValue.remove(cloudBackupDeletionIntentKey(userId))
  expect(await notes(await openRecord(userId))).toEqual(['2023-05-01'])
})

test('what a file left open that is gone since holds up nothing', async () => {
  const { userId, file } = makeAccount()
  const db = await openRecord(userId)
  await db.exec(`
    INSERT INTO legacy_recovery_sources (source_id, version, account_id, phase, unresolved, scanned, updated_at)
      VALUES ('gone', 5, '${userId}', 'incomplete', 1, 1, '');
    INSERT INTO legacy_recovery_rows (source_id, table_name, row_key, source_hash, disposition, code, version)
      VALUES ('gone', 'medications', '["m1"]', '', 'unresolved', 'LEGACY_DATABASE_IO_FAILED', 5)`)
  await openRecord(userId)
  expect(getLegacyRecoveryStatus(userId)).toEqual({
    phase: 'incomplete',
    unresolved: 1,
    lasting: 1,
  })
  expect(await databases.list()).toContain(file)
})

test('a record that carries the receipts of another account stays as it is', async () => {
  const { userId, file } = makeAccount()
  const db = await openRecord(userId)
  await db.exec("UPDATE legacy_recovery_sources SET account_id = 'ben'")
  await leaveFile(`${file}.before-schema-v9.bak`, (older) => note(older, '2023-05-01'), 8)
  expect(await notes(await openRecord(userId))).toEqual([])
  expect(getLegacyRecoveryStatus(userId)?.errorCode).toBe('LEGACY_ACCOUNT_CHANGED')
})

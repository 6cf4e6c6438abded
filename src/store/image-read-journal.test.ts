import { beforeEach, expect, test, vi } from 'vitest'
import type { Database } from '@/platform/database.types'
import { files } from '@/platform/files'
import { captureAccountSession } from '@/store/account-session'
import { newId, nowISO } from '@/store/ids-and-times'
import { type ImagePlace, reportLegacyImageReadResult } from '@/store/image-read-journal'
import {
  fingerprint,
  installLegacyRecoverySchema,
  LEGACY_RECOVERY_VERSION,
  rowKeyOf,
} from '@/store/legacy-recovery-receipts'
import {
  getLegacyRecoveryStatus,
  setLegacyRecoveryStatus,
  subscribeImageRetries,
} from '@/store/legacy-recovery-status'
import { clearCurrentUser, getDb, setCurrentUser } from '@/store/local-db'
import { provideOpeningSteps } from '@/store/opening-steps'
import { simpleOpeningSteps } from '@/store/opening-steps.fixture'

const thumbnail = `${files.documentDirectory}photos/small.jpg`
const published = vi.fn<(userId: string) => void>()
subscribeImageRetries(published)

let db: Database
let userId: string

beforeEach(async () => {
  provideOpeningSteps(simpleOpeningSteps)
  clearCurrentUser()
  userId = `ana-${newId()}`
  setCurrentUser(userId)
  db = await getDb()
  await installLegacyRecoverySchema(db)
  await db.run(
    `INSERT INTO photos (id, check_in_date, uri, thumb_uri, captured_at, created_at, updated_at)
      VALUES ('p1', '2024-05-01', 'file:///old/Documents/photos/large.jpg', ?1, ?2, ?2, ?2)`,
    [thumbnail, nowISO()],
  )
  await db.run("INSERT INTO lab_reports (id, server_id, image_uri) VALUES ('r1', 's1', ?)", [
    thumbnail,
  ])
  published.mockClear()
})

async function addReceipt(source: string, table: string, rowKey: string, targetKey = rowKey) {
  await db.run(
    `INSERT OR IGNORE INTO legacy_recovery_sources
      (source_id, version, account_id, phase, updated_at, scanned) VALUES (?, ?, ?, 'complete', ?, 1)`,
    [source, LEGACY_RECOVERY_VERSION, userId, nowISO()],
  )
  await db.run(
    `INSERT INTO legacy_recovery_rows
      (source_id, table_name, row_key, source_hash, target_key, disposition)
      VALUES (?, ?, ?, ?, ?, 'copied')`,
    [source, table, rowKey, await fingerprint(rowKey), targetKey],
  )
}

const show = (hasLoaded: boolean, place: Partial<ImagePlace> = {}, uri = thumbnail) =>
  reportLegacyImageReadResult(
    {
      ...captureAccountSession(),
      table: 'photos',
      id: 'p1',
      field: 'thumb_uri',
      uri,
      ...place,
    },
    hasLoaded,
  )

const receipts = () =>
  db.all(
    `SELECT source_id AS source, disposition, code, image_failures AS failures
      FROM legacy_recovery_rows ORDER BY source_id`,
  )
const sources = () =>
  db.all('SELECT phase, unresolved, error_code AS code FROM legacy_recovery_sources')

test('an image that fails marks every receipt of its row once, until it is shown again', async () => {
  await addReceipt('a', 'photos', rowKeyOf('p1'))
  await addReceipt('b', 'photos', rowKeyOf('older'), rowKeyOf('p1'))
  const code = 'LEGACY_IMAGE_LOAD_FAILED'

  await show(true)
  expect(published).not.toHaveBeenCalled()
  await show(false)
  await show(false)
  expect(published).toHaveBeenCalledExactlyOnceWith(userId)
  const failed = { disposition: 'unresolved', code, failures: '["thumb_uri"]' }
  expect(await receipts()).toEqual([
    { source: 'a', ...failed },
    { source: 'b', ...failed },
  ])
  const incomplete = { phase: 'incomplete', unresolved: 1, code }
  expect(await sources()).toEqual([incomplete, incomplete])
  expect(getLegacyRecoveryStatus(userId)).toEqual({
    phase: 'incomplete',
    unresolved: 2,
    lasting: 2,
    errorCode: code,
  })

  await show(true)
  const shown = { disposition: 'user_version', code: null, failures: '[]' }
  expect(await receipts()).toEqual([
    { source: 'a', ...shown },
    { source: 'b', ...shown },
  ])
  expect(await sources()).toContainEqual({ phase: 'complete', unresolved: 0, code: null })
  expect(getLegacyRecoveryStatus(userId)).toMatchObject({ phase: 'complete', unresolved: 0 })
})

test('after a pass that failed, the status tells of that and not of an image', async () => {
  await addReceipt('a', 'photos', rowKeyOf('p1'))
  const errorCode = 'LEGACY_RECOVERY_IO_FAILED'
  const status = { phase: 'incomplete', unresolved: 1, errorCode } as const
  setLegacyRecoveryStatus(userId, status)
  await show(false)
  await show(true)
  expect(published).toHaveBeenCalledTimes(2)
  expect(getLegacyRecoveryStatus(userId)).toBe(status)
})

test('what else was wrong with the row is known again once its images are shown', async () => {
  await addReceipt('a', 'photos', rowKeyOf('p1'))
  const missing = 'LEGACY_IMAGE_MISSING'
  await db.run("UPDATE legacy_recovery_rows SET disposition = 'unresolved', code = ?", [missing])
  const large = `${files.documentDirectory}photos/large.jpg`

  await show(false)
  await show(false, { field: undefined }, large)
  await show(true)
  expect(await receipts()).toMatchObject([
    { code: 'LEGACY_IMAGE_LOAD_FAILED', failures: '["uri"]' },
  ])
  await show(true, { field: 'uri' }, large)
  expect(await receipts()).toMatchObject([
    { disposition: 'unresolved', code: missing, failures: '[]' },
  ])
})

test('only the image that its row still names counts, by any id of a report', async () => {
  await addReceipt('a', 'photos', rowKeyOf('p1'))
  await addReceipt('a', 'lab_reports', rowKeyOf('r1'))
  await show(false, { field: 'uri' })
  await show(false, { id: 'p2' })
  await show(false, { field: 'note' })
  expect(published).not.toHaveBeenCalled()
  await show(false, { table: 'lab_reports', id: 's1', field: undefined })
  expect(published).toHaveBeenCalledOnce()
})

test('a journal that fails holds up neither backup nor what the recovery still has to do', async () => {
  await db.exec('DROP TABLE legacy_recovery_sources')
  await db.run(
    `INSERT INTO legacy_recovery_rows (source_id, table_name, row_key, source_hash, disposition)
      VALUES ('a', 'photos', ?, '', 'copied')`,
    [rowKeyOf('p1')],
  )
  await expect(show(false)).rejects.toThrow('legacy_recovery_sources')
  const errorCode = 'LEGACY_IMAGE_JOURNAL_FAILED'
  const status = { phase: 'incomplete', unresolved: 1, lasting: 1, errorCode } as const
  expect(getLegacyRecoveryStatus(userId)).toEqual(status)

  setLegacyRecoveryStatus(userId, { phase: 'reading', unresolved: 0 })
  await expect(show(false)).rejects.toThrow('legacy_recovery_sources')
  expect(getLegacyRecoveryStatus(userId)).toEqual({ phase: 'reading', unresolved: 0 })
})

test('a record that never had older files has no journal, and another account gets no entry', async () => {
  await db.exec('DROP TABLE legacy_recovery_rows')
  await show(false)
  const session = captureAccountSession()
  clearCurrentUser()
  await expect(
    reportLegacyImageReadResult({ ...session, table: 'photos', id: 'p1', uri: thumbnail }, false),
  ).rejects.toThrow('LOCAL_DB_ACCOUNT_CHANGED')
  expect(getLegacyRecoveryStatus(userId)).toBeNull()
})

import { expect, test } from 'vitest'
import { deleteLocalPhoto } from '@/check-in/photos/photo-store'
import { files } from '@/platform/files'
import { add, leaveFile, makeAccount, openRecord } from '@/recovery/older-files.fixture'
import { captureAccountSession } from '@/store/account-session'
import { damage } from '@/store/damaged-file.fixture'
import { reportLegacyImageReadResult } from '@/store/image-read-journal'
import { getLegacyRecoveryStatus } from '@/store/legacy-recovery-status'
import { clearCurrentUser } from '@/store/local-db'

const MADE = { created_at: '2020-01-01T08:00:00Z', updated_at: '2020-01-01T08:00:00Z' }
const photo = (id: string, uri: string, thumb: string | null = null) => ({
  id,
  uri,
  thumb_uri: thumb,
  check_in_date: '2020-01-01',
  captured_at: '2020-01-01',
  ...MADE,
})

async function leavePicture(path: string) {
  const uri = files.documentDirectory + path
  await files.writeText(uri, path)
  return uri
}

test('only photos that come back are copied, and sync hears of no others', async () => {
  const { userId, file } = makeAccount()
  const own = await leavePicture(`daily-record-photos/${userId}/own.jpg`)
  const older = await leavePicture(`daily-record-photos/${userId}/older.jpg`)
  const report = await leavePicture('lab-reports/report.jpg')
  const gone = `${files.documentDirectory}photos/gone.jpg`
  await leaveFile(file, async (db) => {
    await add(db, 'photos', photo('now', own))
    await add(db, 'lab_reports', { id: 'r1', server_id: 's1', image_uri: report })
  })
  await leaveFile(`${file}.before-schema-v9.bak`, async (db) => {
    await add(db, 'photos', photo('now', own))
    await add(db, 'photos', photo('back', older, gone))
    await add(db, 'photos', photo('deleted', gone))
  })
  const first = await openRecord(userId)
  const photos = await first.all('SELECT id, uri, thumb_uri AS thumb FROM photos ORDER BY id')
  expect(photos).toEqual([
    { id: 'back', uri: expect.stringContaining(`/legacy-recovered/${userId}/`), thumb: gone },
    { id: 'now', uri: own, thumb: null },
  ])
  expect(await files.readText((photos[0] as { uri: string }).uri)).toBe(
    `daily-record-photos/${userId}/older.jpg`,
  )
  expect(
    await first.all('SELECT entity_id FROM record_sync_outbox WHERE base_json IS NOT NULL'),
  ).toEqual([])
  expect(getLegacyRecoveryStatus(userId)).toEqual({
    phase: 'incomplete',
    unresolved: 2,
    lasting: 2,
  })
})

test('the photos of a damaged record stay where they are', async () => {
  const { userId, file } = makeAccount()
  const uri = await leavePicture(`daily-record-photos/${userId}/own.jpg`)
  await leaveFile(file, (db) => add(db, 'photos', photo('own', uri)))
  const db = await openRecord(userId)
  const meta = await db.first<{ page: number }>(
    "SELECT rootpage - 1 AS page FROM sqlite_master WHERE name = 'migration_meta'",
  )
  clearCurrentUser()
  await db.close()
  await damage(file, meta!.page)
  expect(await (await openRecord(userId)).all('SELECT uri FROM photos')).toEqual([{ uri }])
})

test('a photo that came back and can no longer be shown is whole again at the next start', async () => {
  const { userId, file } = makeAccount()
  const older = await leavePicture(`daily-record-photos/${userId}/older.jpg`)
  await leaveFile(`${file}.before-schema-v9.bak`, (db) => add(db, 'photos', photo('back', older)))
  const findCopy = async () => {
    const db = await openRecord(userId)
    return (await db.first<{ uri: string }>('SELECT uri FROM photos'))!.uri
  }
  const copy = await findCopy()
  await files.writeText(copy, 'damaged')
  const shown = { ...captureAccountSession(), table: 'photos', id: 'back', uri: copy } as const
  await reportLegacyImageReadResult(shown, false)
  expect(getLegacyRecoveryStatus(userId)?.phase).toBe('incomplete')

  expect(await findCopy()).toBe(copy)
  expect(await files.readText(copy)).toBe(await files.readText(older))
  expect(getLegacyRecoveryStatus(userId)?.phase).toBe('complete')
})

test('a photo that came back and is deleted leaves no file on the phone', async () => {
  const { userId, file } = makeAccount()
  const older = await leavePicture(`daily-record-photos/${userId}/older.jpg`)
  const lost = `${files.documentDirectory}lab-reports/lost.jpg`
  await leaveFile(`${file}.before-schema-v9.bak`, async (db) => {
    await add(db, 'photos', photo('back', older))
    await add(db, 'lab_reports', { id: 'r1', server_id: 's1', image_uri: lost })
  })
  const db = await openRecord(userId)
  const { uri: copy } = (await db.first<{ uri: string }>('SELECT uri FROM photos'))!
  await deleteLocalPhoto('back')
  expect([await files.info(copy), await files.info(older)]).toEqual([null, null])
})

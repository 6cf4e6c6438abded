import { beforeEach, expect, test } from 'vitest'
import {
  cleanUnreferencedDailyPhotos,
  dayPhotoDirectory,
  persistDailyRecordPhotos,
} from '@/check-in/day-photo-files'
import { files } from '@/platform/files'
import { getCurrentUserId, getDb } from '@/store/local-db'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

const picked = `${files.cacheDirectory}picked.png`
let userId = ''

beforeEach(async () => {
  await openNewRecord()
  userId = getCurrentUserId()!
  await files.writeText(picked, 'a rash')
})

const listKept = () => files.list(dayPhotoDirectory(userId))

test('photos are kept as copies, with their thumbnails', async () => {
  const [photo] = await persistDailyRecordPhotos(userId, [{ uri: picked, thumbUri: picked }])
  expect(photo!.uri).not.toBe(photo!.thumbUri)
  for (const uri of [photo!.uri, photo!.thumbUri, picked]) {
    expect(await files.readText(uri)).toBe('a rash')
  }
  expect(photo!.uri).toMatch(/\.png$/)
})

test('when one photo can not be copied, none stays', async () => {
  const photos = [{ uri: picked }, { uri: `${files.cacheDirectory}gone.jpg` }]
  await expect(persistDailyRecordPhotos(userId, photos)).rejects.toThrow('FILE_NOT_FOUND')
  expect(await listKept()).toEqual([])
})

test('only files of day photos go, and only those that no photo needs', async () => {
  const [needed, spare] = await persistDailyRecordPhotos(userId, [{ uri: picked }, { uri: picked }])
  const db = await getDb()
  await db.run(
    `INSERT INTO photos (id, check_in_date, uri, captured_at, created_at, updated_at)
      VALUES ('p', '2026-03-10', ?, '', '', '')`,
    [needed!.uri],
  )
  const directory = dayPhotoDirectory(userId)
  const others = [directory, `${directory}.`, `${directory}../${userId}`, picked, null]
  await cleanUnreferencedDailyPhotos(userId, [needed!.uri, spare!.uri, ...others])
  expect(await listKept()).toEqual([needed!.uri.slice(directory.length)])
  expect(await files.readText(picked)).toBe('a rash')
})

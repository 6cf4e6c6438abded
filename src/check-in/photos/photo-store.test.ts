import { beforeEach, expect, test, vi } from 'vitest'
import { dayPhotoDirectory } from '@/check-in/day-photo-files'
import {
  addPickedPhoto,
  countLocalPhotoTagsSince,
  createLocalPhoto,
  deleteLocalPhoto,
  listLocalPhotosForDate,
  updateLocalPhoto,
} from '@/check-in/photos/photo-store'
import { cameraPhoto } from '@/platform/camera-photo.fixture'
import { files } from '@/platform/files'
import { takeIn } from '@/platform/picked-picture'
import { pictures } from '@/platform/pictures'
import { captureAccountSession } from '@/store/account-session'
import { setCurrentUser } from '@/store/local-db'
import { consumeDirty } from '@/store/view-dirty-flags'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

const day = '2026-03-10'
const fromCamera = `${files.cacheDirectory}camera.jpg`

beforeEach(async () => {
  await openNewRecord()
  consumeDirty('timeline')
  await files.writeBytes(fromCamera, await cameraPhoto())
})

const listFiles = () => files.list(dayPhotoDirectory(captureAccountSession().userId!))

test('a picked picture becomes a photo of the day with a small copy, and goes with it', async () => {
  const picked = await takeIn(fromCamera)
  const photo = await addPickedPhoto(captureAccountSession(), picked, day, 'rash')
  expect(await listLocalPhotosForDate(day)).toEqual([photo])
  expect(photo).toMatchObject({ checkInDate: day, tag: 'rash', caption: null })
  expect(await pictures.measure(photo.uri)).toEqual({ width: picked.width, height: picked.height })
  expect((await pictures.measure(photo.thumbUri!)).width).toBeLessThanOrEqual(192)
  expect(await files.info(picked.uri)).toBeNull()
  expect(consumeDirty('timeline')).toBe(true)

  await deleteLocalPhoto(photo.id)
  expect(await listLocalPhotosForDate(day)).toEqual([])
  expect(await listFiles()).toEqual([])
  expect(consumeDirty('timeline')).toBe(true)
})

test('a picture that was picked for another account is not kept', async () => {
  const session = captureAccountSession()
  const picked = await takeIn(fromCamera)
  const kept = vi.spyOn(files, 'copy').mockImplementationOnce(async () => {
    setCurrentUser('ben')
  })
  await expect(addPickedPhoto(session, picked, day, null)).rejects.toThrow('ACCOUNT_CHANGED')
  kept.mockRestore()
  expect(await files.list(dayPhotoDirectory(session.userId!))).toEqual([])
  expect(await files.info(picked.uri)).toBeNull()
  expect(await listLocalPhotosForDate(day)).toEqual([])
})

test('a change keeps what it does not name, and null clears', async () => {
  const photo = {
    checkInDate: day,
    uri: 'a',
    capturedAt: '',
    tag: 'joint',
    caption: '左手',
  } as const
  const { id } = await createLocalPhoto(photo)
  await updateLocalPhoto(id, { tag: null })
  expect((await listLocalPhotosForDate(day))[0]).toMatchObject({ tag: null, caption: '左手' })
  await expect(updateLocalPhoto('gone', { tag: null })).rejects.toThrow('Photo not found')
})

test('tags are counted from a day on, that day included', async () => {
  const add = (checkInDate: string, tag: 'rash' | null) =>
    createLocalPhoto({ checkInDate, uri: 'a', capturedAt: '', tag })
  expect(await countLocalPhotoTagsSince(day)).toEqual({})
  await add('2026-03-09', 'rash')
  await add(day, 'rash')
  await add('2026-04-01', 'rash')
  await add(day, null)
  expect(await countLocalPhotoTagsSince(day)).toEqual({ rash: 2 })
})

import { beforeEach, expect, test } from 'vitest'
import { stopClock } from '@/platform/clock.node'
import type { Database } from '@/platform/database.types'
import { emptyFiles, files } from '@/platform/files.node'
import {
  createLocalImageArchive,
  deleteLocalImageArchive,
  getLocalImageArchive,
  type ImageArchiveFacts,
  listLocalImageArchives,
  listRecentArchiveHospitals,
  updateLocalImageArchive,
} from '@/reports/papers/image-archive-store'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

const PHOTO = `${files.cacheDirectory}photo.PNG`
const facts = { archiveDate: '2026-03-01', hospitalName: ' 云汀医院 ', departmentName: ' ' }

let db: Database

beforeEach(async () => {
  stopClock('2026-03-05T12:00:00Z')
  emptyFiles()
  db = await openNewRecord()
  await files.writeText(PHOTO, 'photo')
})

const keep = (more: Partial<ImageArchiveFacts> = {}) =>
  createLocalImageArchive({ ...facts, ...more, sourceUri: PHOTO })

const listCopies = () => files.list(`${files.documentDirectory}local-image-archives/`)

test('an archive has its own copy of the photo, which goes with it', async () => {
  const archive = await keep()
  expect(archive).toMatchObject({
    hospitalName: '云汀医院',
    departmentName: null,
    doctorName: null,
  })
  expect(await getLocalImageArchive(archive.id)).toEqual(archive)
  expect(await listCopies()).toEqual([`${archive.id}.png`])
  expect(await files.readText(archive.imageUri)).toBe('photo')

  await deleteLocalImageArchive(archive.id)
  expect([await listCopies(), await listLocalImageArchives()]).toEqual([[], []])
  expect(await files.readText(PHOTO)).toBe('photo')
  await expect(deleteLocalImageArchive(archive.id)).rejects.toThrow('LOCAL_IMAGE_ARCHIVE_NOT_FOUND')
})

test('an archive whose photo stayed on another phone can be edited', async () => {
  const { id, createdAt } = await keep({ archiveTime: ' 23:59 ' })
  await db.exec("UPDATE local_image_archives SET image_uri = ''")
  stopClock('2026-03-06T12:00:00Z')
  const changed = await updateLocalImageArchive(id, { ...facts, doctorName: ' 安 ' })
  expect(changed).toMatchObject({
    id,
    imageUri: '',
    archiveTime: null,
    doctorName: '安',
    createdAt,
  })
  expect(changed.updatedAt).toBe('2026-03-06T12:00:00.000Z')
  expect(await getLocalImageArchive(id)).toEqual(changed)
  // The form was open before the doctor was noted.
  const edited = await updateLocalImageArchive(id, { ...facts, hospitalName: '云汀医院' }, facts)
  expect(edited).toMatchObject({ hospitalName: '云汀医院', doctorName: '安' })
})

test.each<[string, Partial<ImageArchiveFacts>]>([
  ['DATE_INVALID', { archiveDate: '2026-2-3' }],
  ['DATE_INVALID', { archiveDate: ' 2026-02-03' }],
  ['DATE_INVALID', { archiveDate: '2025-02-29' }],
  ['DATE_INVALID', { archiveDate: '' }],
  ['DATE_IN_FUTURE', { archiveDate: '2026-03-06' }],
  ['TIME_INVALID', { archiveTime: '8:05' }],
  ['TIME_INVALID', { archiveTime: '24:00' }],
  ['SOURCE_KIND_INVALID', { sourceKind: 'scan' }],
  ['HOSPITAL_REQUIRED', { hospitalName: ' ' }],
])('%s: nothing is kept with %o', async (code, more) => {
  await expect(keep(more)).rejects.toThrow(`LOCAL_IMAGE_ARCHIVE_${code}`)
  expect([await listCopies(), await listLocalImageArchives()]).toEqual([[], []])
})

test('a photo that is empty, or a record that takes no row, leaves nothing behind', async () => {
  await db.exec(`CREATE TRIGGER full BEFORE INSERT ON local_image_archives BEGIN
    SELECT raise(ABORT, 'full'); END`)
  await expect(keep()).rejects.toThrow('full')
  await files.writeText(PHOTO, '')
  await expect(keep()).rejects.toThrow('LOCAL_IMAGE_ARCHIVE_IMAGE_UNREADABLE')
  expect(await listCopies()).toEqual([])
})

test('the hospitals of the latest papers are offered, each once', async () => {
  await keep({ archiveDate: '2026-03-04', hospitalName: '丙' })
  await db.exec(`
    INSERT INTO lab_reports (id, server_id, hospital_name, report_date, created_at)
      VALUES ('1', '1', '甲', '2026-03-02', ''), ('2', '2', '甲', '2020-01-01', ''),
        ('3', '3', ' ', '2026-03-05', ''), ('4', '4', NULL, '2026-03-05', '');
    INSERT INTO medical_records (id, hospital_name, created_at) VALUES ('1', '乙', '2026-03-03T08:00:00Z');
  `)
  expect(await listRecentArchiveHospitals()).toEqual(['丙', '乙', '甲'])
  expect(await listRecentArchiveHospitals(0)).toEqual(['丙'])
})

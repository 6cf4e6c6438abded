import { beforeEach, expect, test, vi } from 'vitest'
import { upsertTodayCheckIn } from '@/check-in/check-in-store'
import { dayPhotoDirectory } from '@/check-in/day-photo-files'
import {
  changedSymptomKeys,
  type DailyRecordChanges,
  hasSymptomContent,
  isValidRecordDate,
} from '@/check-in/day/daily-record'
import { loadDailyRecord, saveDailyRecord } from '@/check-in/day/daily-record-store'
import { deleteLocalPhoto } from '@/check-in/photos/photo-store'
import { files } from '@/platform/files'
import { keyValue } from '@/platform/key-value'
import { addDays } from '@/store/calendar-days'
import { getValidEmptyReplacementIntent } from '@/store/deletion-intents'
import { todayISO } from '@/store/ids-and-times'
import { clearCurrentUser, getCurrentUserId, getDb } from '@/store/local-db'
import { timelineApi } from '@/timeline/timeline-api'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

const date = '2026-03-10'
const photo = { uri: 'file:///a.jpg', capturedAt: '2026-03-10T08:00:00.000Z', caption: null }
const weight = { signalId: 'weight', value: { kind: 'numeric', values: { weight: 52.5 } } } as const

beforeEach(openNewRecord)

async function change(changes: DailyRecordChanges) {
  await saveDailyRecord(await loadDailyRecord(date), changes)
  return loadDailyRecord(date)
}

test.each([
  ['2026-03-10', true],
  ['2026-03-11', false],
  ['2024-02-30', false],
  ['2024-2-03', false],
  ['', false],
])('%j is a day to write about: %j', (day, isValid) => {
  expect(isValidRecordDate(day, date)).toBe(isValid)
})

test.each([
  [{}, false],
  [{ customSignalSnapshots: { a: { value: 'mild' } }, custom: {} }, false],
  [{ medicationSideEffects: [], medicationSideEffectsByMedication: { a: [] } }, false],
  [{ rash: false }, true],
  [{ custom: { a: 'mild' } }, true],
])('%j tells something: %j', (symptoms, hasContent) => {
  expect(hasSymptomContent(symptoms)).toBe(hasContent)
})

test('answers that were given, changed and taken back count as changed', () => {
  expect(
    changedSymptomKeys(
      { mood: 'calm', rash: true, sleep: 'okay' },
      { mood: 'low', sleep: 'okay', fatigue: 'good', fever: undefined },
    ),
  ).toEqual(['mood', 'rash', 'fatigue'])
})

test('a day begins with its first change, and goes with its last', async () => {
  const added = await change({ addedPhotos: [photo] })
  expect(added).toMatchObject({
    checkIn: { medications: [], symptoms: {}, note: null },
    photos: [{ uri: photo.uri, caption: null }],
  })
  const { id } = added.photos[0]!
  const told = await change({
    symptoms: { rash: false },
    note: ' 晒了太阳 ',
    signals: { weight, dryness: { signalId: 'dryness', value: { kind: 'multi', values: [] } } },
    photoCaptions: { [id]: ' 左手 ' },
  })
  expect(told).toMatchObject({
    checkIn: { symptoms: { rash: false }, note: '晒了太阳' },
    photos: [{ caption: '左手' }],
  })
  expect(told.signals).toHaveLength(2)

  const cleared = await change({
    symptoms: {},
    note: ' ',
    signals: { weight: null, dryness: null },
    removedPhotoIds: [id],
  })
  expect(cleared).toMatchObject({ checkIn: null, signals: [], photos: [] })
})

test('a day that was begun for its photos goes with the last of them', async () => {
  const { photos } = await change({ addedPhotos: [photo, { ...photo, uri: 'file:///b.jpg' }] })
  await deleteLocalPhoto(photos[0]!.id)
  expect((await loadDailyRecord(date)).checkIn).not.toBeNull()
  await deleteLocalPhoto(photos[1]!.id)
  expect((await timelineApi.get()).data).toEqual([])
  // Else the backup would bring it back where the record holds nothing more.
  expect(await getValidEmptyReplacementIntent(getCurrentUserId()!)).not.toBeNull()
})

test('the file of a photo goes though its day can’t', async () => {
  const uri = `${dayPhotoDirectory(getCurrentUserId()!)}a.jpg`
  await files.writeText(uri, 'a')
  const { photos } = await change({ addedPhotos: [{ ...photo, uri }] })
  const noting = vi.spyOn(keyValue, 'set').mockRejectedValueOnce(new Error('full'))
  await deleteLocalPhoto(photos[0]!.id)
  noting.mockRestore()
  expect(await files.info(uri)).toBeNull()
})

test.each<[string, DailyRecordChanges, string]>([
  ['has a note', { note: '晒了太阳' }, ''],
  ['has a weight', { signals: { weight } }, ''],
  ['was there before', {}, "UPDATE daily_checkins SET created_at = '2026-03-10T07:00:00.000Z'"],
  [
    'another phone has written into',
    {},
    "UPDATE daily_checkins SET updated_at = '2099-01-01T00:00:00.000Z'",
  ],
])('a day that %s outlasts its photos', async (_, told, written) => {
  const { photos } = await change({ addedPhotos: [photo], ...told })
  await (await getDb()).exec(written)
  await deleteLocalPhoto(photos[0]!.id)
  expect((await loadDailyRecord(date)).checkIn).not.toBeNull()
})

test('what another screen or phone wrote meanwhile stays', async () => {
  const snapshot = await loadDailyRecord(date)
  await upsertTodayCheckIn({
    date,
    medications: [{ medicationId: 'm', name: '羟氯喹', takenPills: 1 }],
    symptoms: { sleep: 'poor', custom: { dizzy: 'mild' } },
    note: '发热',
  })
  await saveDailyRecord(snapshot, { symptoms: { mood: 'low', custom: { numb: 'mild' } } })
  expect((await loadDailyRecord(date)).checkIn).toMatchObject({
    medications: [{ medicationId: 'm' }],
    symptoms: { sleep: 'poor', mood: 'low', custom: { dizzy: 'mild', numb: 'mild' } },
    note: '发热',
  })
})

test('what another phone has noted of a signal meanwhile stays with the corrected value', async () => {
  const snapshot = await change({ signals: { weight } })
  await change({ signals: { weight: { ...weight, note: '饭后' } } })
  await saveDailyRecord(snapshot, {
    signals: { weight: { ...weight, value: { kind: 'numeric', values: { weight: 52 } } } },
  })
  expect((await loadDailyRecord(date)).signals).toMatchObject([
    { value: { values: { weight: 52 } }, note: '饭后' },
  ])
})

test('a corrected blood pressure stays one of its time', async () => {
  const db = await getDb()
  await change({ signals: { weight } })
  await db.run("UPDATE body_signal_entries SET created_at = 'that morning'")
  await change({ signals: { weight: { ...weight, note: '饭后' } } })
  expect(await db.first('SELECT created_at, note FROM body_signal_entries')).toEqual({
    created_at: 'that morning',
    note: '饭后',
  })
})

test.each<[string, DailyRecordChanges]>([
  [
    'RECORD_SIGNAL_INVALID',
    { signals: { weight: { signalId: 'weight', value: { kind: 'scale', value: 'high' } } } },
  ],
  ['RECORD_PHOTO_INVALID', { removedPhotoIds: ['gone'] }],
  ['RECORD_MEDICATION_INVALID', { medications: [{ medicationId: 'm', name: ' ', takenPills: 1 }] }],
])('a save that fails with %s changes nothing', async (code, changes) => {
  await expect(
    change({ signals: { weight }, ...changes, note: '新', addedPhotos: [photo] }),
  ).rejects.toThrow(code)
  expect(await loadDailyRecord(date)).toMatchObject({ checkIn: null, signals: [], photos: [] })
})

test('a day that was written is saved, whatever fails after it', async () => {
  const snapshot = await loadDailyRecord(date)
  const write = keyValue.set
  // The deletion is noted before the save, and confirmed after it.
  const set = vi.spyOn(keyValue, 'set').mockImplementationOnce(write)
  set.mockRejectedValueOnce(new Error('disk full'))
  await saveDailyRecord(snapshot, { note: '好' })
  expect(set).toHaveBeenCalledTimes(2)
  set.mockRestore()
  expect((await loadDailyRecord(date)).checkIn?.note).toBe('好')
})

test('days to come, unreadable ones and those of another account are refused', async () => {
  await expect(loadDailyRecord(addDays(todayISO(), 1))).rejects.toThrow('RECORD_DATE_INVALID')
  await loadDailyRecord(todayISO())

  const snapshot = await change({ note: '好' })
  const db = await getDb()
  await db.run("UPDATE daily_checkins SET medications = '[{}]'")
  await expect(loadDailyRecord(date)).rejects.toThrow('RECORD_UNREADABLE')

  clearCurrentUser()
  await expect(saveDailyRecord(snapshot, {})).rejects.toThrow('LOCAL_DB_ACCOUNT_CHANGED')
  await expect(loadDailyRecord(date)).rejects.toThrow('LOCAL_DB_ACCOUNT_CHANGED')
})

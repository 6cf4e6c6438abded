import { beforeEach, expect, test, vi } from 'vitest'
import {
  clearPersonalInfo,
  loadPersonalInfo,
  loadPersonalInfoForExport,
  personalInfoStorageKey,
  restorePersonalInfoFromBackup,
  savePersonalInfo,
} from '@/account/personal-info-store'
import { keyValue } from '@/platform/key-value'
import {
  cloudBackupPreferencesAreDirty,
  subscribeCloudBackupSyncRequests,
} from '@/store/backup-signals'
import { beginBefore } from '@/store/busy-queue.fixture'
import { newId } from '@/store/ids-and-times'
import { clearCurrentUser, getDb, setCurrentUser } from '@/store/local-db'
import { provideOpeningSteps } from '@/store/opening-steps'
import { simpleOpeningSteps } from '@/store/opening-steps.fixture'
import { writePreference } from '@/store/sync-preferences'

let ana: string

beforeEach(() => {
  provideOpeningSteps(simpleOpeningSteps)
  ana = `ana-${newId()}`
  setCurrentUser(ana)
})

test('keeps what the person saved, and asks for a backup', async () => {
  const onRequest = vi.fn()
  subscribeCloudBackupSyncRequests(ana, onRequest)
  expect(await loadPersonalInfo()).toMatchObject({ gender: 'female', age: '' })
  expect(await loadPersonalInfoForExport()).toBeNull()
  await savePersonalInfo({ age: '42', gender: 'other' })
  expect(await loadPersonalInfoForExport()).toMatchObject({ age: '42', gender: 'other' })
  expect(cloudBackupPreferencesAreDirty(ana)).toBe(true)
  expect(onRequest).toHaveBeenCalledOnce()
})

test('keeps what another phone has entered since the form was opened', async () => {
  const field = { id: 'f1', label: '家属电话', value: '1' }
  const found = await savePersonalInfo({ age: '42', weightKg: '60', customFields: [field] })
  await savePersonalInfo({ ...found, drugAllergies: '青霉素', weightKg: '61' })
  const added = { id: 'f2', label: '保险', value: '2' }
  await savePersonalInfo({ ...found, age: '43', customFields: [field, added] }, ana, found)
  expect(await loadPersonalInfo()).toMatchObject({
    age: '43',
    weightKg: '61',
    drugAllergies: '青霉素',
    customFields: [field, added],
  })
})

test('keeps what another phone has entered while the save waited for its turn', async () => {
  const found = await savePersonalInfo({ age: '42' })
  const received = JSON.stringify({ ...found, drugAllergies: '青霉素' })
  const db = await getDb()
  await beginBefore(
    () => writePreference(db, 'personal_info', received),
    () => savePersonalInfo({ ...found, age: '43' }, ana, found),
  )
  expect(await loadPersonalInfo()).toMatchObject({ age: '43', drugAllergies: '青霉素' })
})

test('reads the record first, and the copy beside it where the record has none', async () => {
  await keyValue.set(personalInfoStorageKey(ana), 'not JSON')
  expect(await loadPersonalInfoForExport()).toBeNull()
  await restorePersonalInfoFromBackup({ age: '41' }, ana, true)
  expect(await loadPersonalInfo()).toMatchObject({ age: '41' })
  await restorePersonalInfoFromBackup({ age: '42' })
  await keyValue.set(personalInfoStorageKey(ana), '{"age":"43"}')
  expect(await loadPersonalInfo()).toMatchObject({ age: '42' })
  await clearPersonalInfo()
  expect(await keyValue.get(personalInfoStorageKey(ana))).toBeNull()
  expect(await loadPersonalInfo()).toMatchObject({ age: '42' })
})

test('belongs to somebody', async () => {
  clearCurrentUser()
  await expect(loadPersonalInfo()).rejects.toThrow('PERSONAL_INFO_USER_REQUIRED')
})

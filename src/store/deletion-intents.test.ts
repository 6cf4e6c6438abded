import { beforeEach, expect, test, vi } from 'vitest'
import type { Database } from '@/platform/database.types'
import { keyValue } from '@/platform/key-value'
import { subscribeCloudBackupSyncRequests } from '@/store/backup-signals'
import {
  clearCommittedCloudBackupDeletionIntents,
  cloudBackupDeletionIntentKey,
  getValidEmptyReplacementIntent,
  listCommittedCloudBackupDeletionIntents,
  prepareCloudBackupDeletionIntent,
  withCloudBackupDeletionIntent,
} from '@/store/deletion-intents'
import { newId } from '@/store/ids-and-times'
import { clearCurrentUser, getDb, setCurrentUser } from '@/store/local-db'
import { provideOpeningSteps } from '@/store/opening-steps'
import { simpleOpeningSteps } from '@/store/opening-steps.fixture'

const requestBackup = vi.fn<() => void>()
let db: Database
let ana: string

beforeEach(async () => {
  provideOpeningSteps(simpleOpeningSteps)
  clearCurrentUser()
  ana = `ana-${newId()}`
  setCurrentUser(ana)
  db = await getDb()
  requestBackup.mockClear()
  subscribeCloudBackupSyncRequests(ana, requestBackup)
})

const readStored = () => keyValue.get(cloudBackupDeletionIntentKey(ana))
const readIntents = async () => JSON.parse((await readStored()) ?? '{"intents":[]}').intents

const deleteReport = (id: string, action = async () => {}) =>
  withCloudBackupDeletionIntent(ana, 'lab_report', id, action)

test('the last deletion explains an empty record, until a backup has told of it', async () => {
  const statuses: string[] = []
  const noteStatus = async () => void statuses.push((await readIntents()).at(-1).status)
  await Promise.all([deleteReport('1', noteStatus), deleteReport('2', noteStatus)])
  expect(statuses).toEqual(['prepared', 'prepared'])
  expect(requestBackup).toHaveBeenCalledTimes(2)

  const [, latest] = await readIntents()
  const proof = { intentId: latest.intentId, databaseInstanceId: latest.databaseInstanceId }
  expect(latest.status).toBe('committed')
  expect(await getValidEmptyReplacementIntent(ana)).toEqual(proof)

  const addMaterial = (state: string) =>
    db.run(
      `INSERT INTO local_materials (kind, source_id, original_json, draft_json, state, created_at, updated_at)
        VALUES ('lab_report', ?1, '', '', ?1, '', '')`,
      [state],
    )
  await addMaterial('deleted')
  expect(await getValidEmptyReplacementIntent(ana)).toEqual(proof)
  await addMaterial('draft')
  expect(await getValidEmptyReplacementIntent(ana)).toBeNull()

  const intentIds = await listCommittedCloudBackupDeletionIntents(ana)
  await deleteReport('3', async () => {})
  await clearCommittedCloudBackupDeletionIntents(ana, intentIds)
  expect(await readIntents()).toMatchObject([{ resourceId: '3' }])
})

test('a day that is saved again and again is noted once', async () => {
  for (const date of ['2026-01-05', '2026-01-06', '2026-01-05']) {
    await withCloudBackupDeletionIntent(ana, 'daily_checkin', date, async () => {})
  }
  expect(await readIntents()).toMatchObject([
    { resourceId: '2026-01-06' },
    { resourceId: '2026-01-05', status: 'committed' },
  ])
})

test('a deletion that fails, or has not ended, explains nothing', async () => {
  const fail = async () => {
    throw new Error('NOT_DELETED')
  }
  await expect(deleteReport('1', fail)).rejects.toThrow('NOT_DELETED')
  expect(await readStored()).toBeNull()
  await prepareCloudBackupDeletionIntent(ana, 'lab_report', '1')
  expect(await getValidEmptyReplacementIntent(ana)).toBeNull()
  expect(requestBackup).not.toHaveBeenCalled()
})

test('a deletion that is done stays done when its intent can no longer be stored', async () => {
  const setValue = vi.spyOn(keyValue, 'set')
  const failToStore = async () => {
    setValue.mockRejectedValue(new Error('STORE_FULL'))
    return 'deleted'
  }
  const deletion = withCloudBackupDeletionIntent(ana, 'lab_report', '1', failToStore)
  await expect(deletion.finally(() => setValue.mockRestore())).resolves.toBe('deleted')
  expect(requestBackup).toHaveBeenCalledOnce()
})

test('a deletion does not run in the record of whoever signs in before it', async () => {
  const remove = vi.fn(async () => {})
  const deletion = deleteReport('1', remove)
  setCurrentUser(`ben-${newId()}`)
  await expect(deletion).rejects.toThrow('LOCAL_DB_ACCOUNT_CHANGED')
  expect(remove).not.toHaveBeenCalled()
  expect(await readStored()).toBeNull()
})

test('a deletion in another database file explains nothing here', async () => {
  await deleteReport('1')
  await db.run("UPDATE migration_meta SET value = 'a new file' WHERE key LIKE 'cloud_backup%'")
  expect(await getValidEmptyReplacementIntent(ana)).toBeNull()
})

test('what cannot be read as an intent is dropped with the next change', async () => {
  await deleteReport('1')
  const [intent] = await readIntents()
  const intents = [{ ...intent, status: 'undone' }, { ...intent, createdAt: 5 }, null, intent]
  await keyValue.set(cloudBackupDeletionIntentKey(ana), JSON.stringify({ version: 1, intents }))
  await deleteReport('2')
  expect(await readIntents()).toMatchObject([intent, { resourceId: '2' }])
  await keyValue.set(cloudBackupDeletionIntentKey(ana), '{"version":2,"intents":[{}]}')
  expect(await getValidEmptyReplacementIntent(ana)).toBeNull()
})

test('without an account nothing is noted', async () => {
  const deleted = await withCloudBackupDeletionIntent(
    null,
    'lab_report',
    '1',
    async () => 'deleted',
  )
  expect(deleted).toBe('deleted')
  expect(await readStored()).toBeNull()
})

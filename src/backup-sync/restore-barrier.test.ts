import { afterEach, expect, test } from 'vitest'
import {
  beginCloudBackupRestoreRuntimeBarrier,
  clearCloudBackupRestoreJournal,
  type CloudBackupRestoreJournal,
  cloudBackupRestoreJournalKey,
  endCloudBackupRestoreRuntimeBarrier,
  isCloudBackupRestoreBarrierActive,
  readCloudBackupRestoreJournal,
  writeCloudBackupRestoreJournal,
} from '@/backup-sync/restore-barrier'
import { keyValue } from '@/platform/key-value'

const journal: CloudBackupRestoreJournal = {
  version: 1,
  userId: 'ann',
  protocol: 'v2',
  snapshotId: 'snapshot',
  schemaVersion: 25,
  revision: 3,
  snapshotHash: 'hash',
  phase: 'prepared',
  startedAt: '2026-01-01T00:00:00.000Z',
}

afterEach(async () => {
  endCloudBackupRestoreRuntimeBarrier('ann')
  await clearCloudBackupRestoreJournal('ann')
})

test('a restore bars other work of its account until it ends, however often it was begun', async () => {
  beginCloudBackupRestoreRuntimeBarrier('ann')
  beginCloudBackupRestoreRuntimeBarrier('ann')
  expect(await isCloudBackupRestoreBarrierActive('ann')).toBe(true)
  expect(await isCloudBackupRestoreBarrierActive('ben')).toBe(false)
  endCloudBackupRestoreRuntimeBarrier('ann')
  expect(await isCloudBackupRestoreBarrierActive('ann')).toBe(false)
})

test('a journal left by a restore that was cut off bars it after a start, too', async () => {
  await writeCloudBackupRestoreJournal(journal)
  expect(await readCloudBackupRestoreJournal('ann')).toEqual(journal)
  expect(await isCloudBackupRestoreBarrierActive('ann')).toBe(true)
})

test.each([
  ['of another account', { userId: 'ben' }],
  ['of a later version', { version: 2 }],
  ['of an unknown protocol', { protocol: 'v3' }],
  ['in an unknown phase', { phase: 'begun' }],
  ['without its snapshot', { snapshotId: undefined }],
])('a journal %s counts as none', async (_, change) => {
  await keyValue.set(cloudBackupRestoreJournalKey('ann'), JSON.stringify({ ...journal, ...change }))
  expect(await readCloudBackupRestoreJournal('ann')).toBe(null)
  expect(await isCloudBackupRestoreBarrierActive('ann')).toBe(false)
})

test('what is no journal goes, so that nothing waits for its restore', async () => {
  await keyValue.set(cloudBackupRestoreJournalKey('ann'), 'null}')
  expect(await isCloudBackupRestoreBarrierActive('ann')).toBe(false)
  expect(await keyValue.get(cloudBackupRestoreJournalKey('ann'))).toBe(null)
})

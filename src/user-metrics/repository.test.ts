import { beforeEach, expect, test, vi } from 'vitest'
import { subscribeCloudBackupSyncRequests } from '@/store/backup-signals'
import { getCurrentUserId } from '@/store/local-db'
import type { UserMetricPlan } from '@/user-metrics/change-set'
import { openNewRecord } from '@/user-metrics/open-record.fixture'
import {
  createUserMetricsRepository,
  loadUserMetricRepositorySnapshot,
} from '@/user-metrics/repository'

const requestBackup = vi.fn<() => void>()

beforeEach(async () => {
  await openNewRecord()
  requestBackup.mockClear()
  subscribeCloudBackupSyncRequests(getCurrentUserId()!, requestBackup)
})

/** Adds a concept that is named by how many there were before. */
const addConcept: UserMetricPlan<string> = ({ concepts }, now, newId) => {
  const [id, displayName] = [newId(), String(concepts.length)]
  const names = { displayName, normalizedName: displayName }
  const concept = { id, ...names, revision: 1, createdAt: now, updatedAt: now }
  return { result: id, changes: { concepts: [concept] } }
}

test('each change is planned over what the one before it left', async () => {
  let ids = 0
  const options = { now: () => '2026-01-05', id: () => `id-${(ids += 1)}` }
  const { execute } = createUserMetricsRepository(undefined, options)
  expect(await Promise.all([execute(addConcept), execute(addConcept)])).toEqual(['id-1', 'id-2'])
  const { concepts } = await loadUserMetricRepositorySnapshot()
  expect(concepts).toMatchObject([
    { id: 'id-1', displayName: '0', createdAt: '2026-01-05' },
    { id: 'id-2', displayName: '1' },
  ])
  expect(requestBackup).toHaveBeenCalledTimes(2)
})

test('a plan that refuses changes nothing and asks for no backup', async () => {
  const refuse: UserMetricPlan<never> = () => {
    throw new Error('USER_METRIC_NOT_FOUND')
  }
  const { execute } = createUserMetricsRepository()
  await expect(execute(refuse)).rejects.toThrow('USER_METRIC_NOT_FOUND')
  expect(requestBackup).not.toHaveBeenCalled()
})

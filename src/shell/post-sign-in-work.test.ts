import { afterEach, expect, test, vi } from 'vitest'
import { apiClient } from '@/account/api-client'
import { startAuthenticatedPostBackupWork } from '@/shell/post-sign-in-work'
import { getCurrentUserId, getDb } from '@/store/local-db'
import { listAllTrends } from '@/trends/all-trends-store'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

afterEach(() => vi.restoreAllMocks())

test.each([
  [
    'had placed the results it knew',
    `INSERT INTO migration_meta
      VALUES ('user_metric_grouping_v1', 'true'), ('user_metric_identity_v4', 'true')`,
  ],
  [
    'left the place of a deleted result',
    `INSERT INTO user_metric_memberships (id, metric_id, source_kind, source_observation_id,
        origin_metric_id, assigned_by, created_at, updated_at)
      VALUES ('left', 'crp', 'core_observation', 'deleted', 'crp', 'migration', '', '')`,
  ],
])('an older report is drawn, also where an earlier version %s', async (_, traces) => {
  const answer = { data: [], status: 200, headers: {} }
  vi.spyOn(apiClient, 'get').mockResolvedValue(answer)
  const db = await openNewRecord()
  const items = [{ id: 'iron', rawName: '血清铁', resultRaw: '12', resultNumeric: 12 }]
  await db.run(
    "INSERT INTO lab_reports (id, report_date, review_snapshot_json) VALUES ('old', '2021-05-05', ?)",
    [JSON.stringify({ version: 1, reportId: 'old', items })],
  )
  await db.exec(traces)

  await startAuthenticatedPostBackupWork({
    id: getCurrentUserId()!,
    cloudBackupEnabled: false,
  })
  expect(await listAllTrends()).toMatchObject([{ displayName: '血清铁', count: 1 }])
})

test('leaves the record of whoever signs in meanwhile alone', async () => {
  vi.spyOn(apiClient, 'get').mockImplementation(async () => {
    await openNewRecord()
    throw new Error('Network Error')
  })
  await openNewRecord()
  await startAuthenticatedPostBackupWork({
    id: getCurrentUserId()!,
    cloudBackupEnabled: false,
  })
  const db = await getDb()
  expect(
    await db.all("SELECT key FROM migration_meta WHERE key LIKE 'user_metric_group%'"),
  ).toEqual([])
})

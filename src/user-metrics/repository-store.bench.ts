import { beforeEach, expect, test } from 'vitest'
import type { Database } from '@/platform/database.types'
import { idsOf } from '@/store/row-look-up'
import { findDrawnIn } from '@/user-metrics/changes/chosen-records'
import { reassignUserMetricRecords } from '@/user-metrics/changes/record-reassignment'
import { fillLargeRecord } from '@/user-metrics/large-record.fixture'
import { openNewRecord } from '@/user-metrics/open-record.fixture'
import { createUserMetricsRepository } from '@/user-metrics/repository'
import { SQLiteUserMetricRepositoryStore } from '@/user-metrics/repository-store'

const FEW_RUNS = { iterations: 10, time: 0, warmupIterations: 3, warmupTime: 0 }

let db: Database

beforeEach(async () => {
  db = await openNewRecord()
  await fillLargeRecord(db, { metrics: 400, operations: 300 })
  await db.exec(`
    WITH RECURSIVE copies(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM copies WHERE n < 19)
    INSERT INTO user_metric_operations
        (id, type, source_metric_id, target_metric_id, payload_json, status, created_at)
      SELECT id || '-' || n, type, source_metric_id, target_metric_id, payload_json, status, created_at
      FROM user_metric_operations, copies`)
})

const store = new SQLiteUserMetricRepositoryStore()

/** The rows that a snapshot is made of, as they are. */
async function readPlainRows() {
  for (const table of ['memberships', 'operations', 'rules', 'sources']) {
    await db.all(`SELECT * FROM user_metric_${table}`)
  }
  await db.all('SELECT * FROM observations')
  await db.all('SELECT * FROM lab_reports')
}

test('loading all trends of many years', async ({ bench }) => {
  const result = await bench.compare(
    bench('load', async () => {
      const { evidenceContexts, memberships } = await store.loadSnapshot({ evidence: true })
      expect(evidenceContexts).toHaveLength(memberships.length)
    }),
    bench('read the rows', readPlainRows),
    FEW_RUNS,
  )
  const ratio = result.get('load').latency.p50 / result.get('read the rows').latency.p50
  expect(ratio).toBeLessThan(5)
})

test('planning to move a fifth of all results', async ({ bench }) => {
  let snapshot = await store.loadSnapshot({ evidence: true })
  const target = snapshot.metrics.at(-1)!
  const results = snapshot.memberships
    .filter((result) => findDrawnIn(snapshot, result).conceptId !== target.conceptId)
    .slice(0, 2500)
  const plan = reassignUserMetricRecords({
    membershipIds: idsOf(results),
    manualEntryIds: [],
    sourceMetricIds: [...new Set(results.map((result) => findDrawnIn(snapshot, result).id))],
    targetMetricId: target.id,
    remember: true,
  })
  const loadAnew = async () => {
    snapshot = await store.loadSnapshot({ evidence: true })
  }
  const result = await bench.compare(
    bench('plan', { beforeEach: loadAnew }, () => {
      let ids = 0
      const { changes } = plan(snapshot, '', () => `${(ids += 1)}`)
      expect(changes.memberships).toHaveLength(2500)
    }),
    bench('load', loadAnew),
    FEW_RUNS,
  )
  const ratio = result.get('plan').latency.p50 / result.get('load').latency.p50
  expect(ratio).toBeLessThan(3)
})

test('moving 40 results of a report while it is saved', async ({ bench }) => {
  const stop = new Error('so that each run finds them where they were')
  const moveAll = async () => {
    const save = db.transaction(async (tx) => {
      const joined = new SQLiteUserMetricRepositoryStore(tx)
      const { reassignUserMetricMemberships } = createUserMetricsRepository(joined)
      for (let n = 0; n < 40; n += 1) {
        await reassignUserMetricMemberships({
          membershipIds: [`membership-${n}`],
          targetMetricId: `metric-${n + 60}`,
        })
      }
      throw stop
    })
    await expect(save).rejects.toBe(stop)
  }
  const result = await bench.compare(
    bench('move', moveAll),
    bench('load', async () => void (await store.loadSnapshot())),
    FEW_RUNS,
  )
  // They are planned over one snapshot, not over forty.
  const ratio = result.get('move').latency.p50 / result.get('load').latency.p50
  expect(ratio).toBeLessThan(5)
})

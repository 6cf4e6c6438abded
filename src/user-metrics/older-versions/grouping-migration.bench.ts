/*
 * Times the migration that orders results into trends, on a large record that is filled anew
 * before the test. Measured are a run from nothing, a repeated run and the joining of related
 * trends. Each is held against a plain read of the results in the same comparison, so the limits
 * do not depend on the machine.
 */
import { beforeEach, expect, test } from 'vitest'
import type { Database } from '@/platform/database.types'
import { fillLargeRecord } from '@/user-metrics/large-record.fixture'
import { runUserMetricGroupingMigration } from '@/user-metrics/older-versions/grouping-migration'
import { openNewRecord } from '@/user-metrics/open-record.fixture'
import {
  runKnownAutoantibodyGroupingMigration,
  runStableIndicatorGroupingMigration,
} from '@/user-metrics/related-trends'

const FEW_RUNS = { iterations: 5, time: 0, warmupIterations: 1, warmupTime: 0 }

let db: Database

beforeEach(async () => {
  db = await openNewRecord()
  await fillLargeRecord(db)
})

/** Leaves the results, as they were before there were trends, and the journal, which every run reads. */
async function forgetTrends() {
  // The underscore stands for any character in LIKE, so it is escaped with a tilde to match
  // literally.
  const tables = await db.all<{ name: string }>(`
    SELECT name FROM sqlite_master
    WHERE type = 'table' AND name LIKE 'user~_metric%' ESCAPE '~' AND name <> 'user_metric_operations'`)
  for (const { name } of tables) await db.exec(`DELETE FROM ${name}`)
}

test('ordering 12,000 results into trends', async ({ bench }) => {
  // Without force a run that is already recorded as done returns false at once, and nothing would
  // be measured.
  const order = async () => {
    expect(await runUserMetricGroupingMigration({ force: true })).toBe(true)
  }
  const result = await bench.compare(
    bench('first', { beforeEach: forgetTrends }, order),
    bench('again', order),
    bench('join', async () => {
      await runKnownAutoantibodyGroupingMigration()
      await runStableIndicatorGroupingMigration()
    }),
    bench('read the results', async () => {
      await db.all('SELECT * FROM observations ORDER BY created_at, id')
    }),
    FEW_RUNS,
  )
  // The fastest run, the one least disturbed by other work.
  const duration = (name: 'first' | 'again' | 'join' | 'read the results') =>
    result.get(name).latency.min
  expect(duration('first') / duration('read the results')).toBeLessThan(50)
  expect(duration('again') / duration('read the results')).toBeLessThan(12)
  expect(duration('join') / duration('read the results')).toBeLessThan(1)
})

import { expect, test } from 'vitest'
import { clock } from '@/platform/clock'
import type { Database } from '@/platform/database.types'
import { clearCurrentUser, getDb, setCurrentUser } from '@/store/local-db'
import { provideOpeningSteps } from '@/store/opening-steps'
import { simpleOpeningSteps } from '@/store/opening-steps.fixture'
import {
  computeTrends,
  getAllTrend,
  listAllTrends,
  readStoredTrends,
} from '@/trends/all-trends-store'
import { fillLargeRecord } from '@/user-metrics/large-record.fixture'
import { measureLongestBlockMs } from '@/user-metrics/longest-block.fixture'

const FEW_RUNS = { iterations: 5, time: 0, warmupIterations: 2, warmupTime: 0 }

async function openRecord(userId: string) {
  clearCurrentUser()
  setCurrentUser(userId)
  return getDb()
}

/** After a change, since an unchanged list is kept. */
async function listAnew(db: Database) {
  await db.run('UPDATE user_metrics SET updated_at = updated_at WHERE rowid = 1')
  return listAllTrends()
}

async function readAndParse(db: Database) {
  await db.all(`
    SELECT * FROM user_metric_memberships AS membership
    JOIN observations AS result ON result.id = membership.source_observation_id`)
  await db.all('SELECT * FROM user_metrics')
  const texts = await db.all<{ json: string }>(`
    SELECT review_snapshot_json AS json FROM lab_reports
    UNION ALL SELECT payload_json FROM user_metric_operations`)
  for (const { json } of texts) JSON.parse(json)
}

test('listing all trends of many years, and of four times as many', async ({ bench }) => {
  provideOpeningSteps(simpleOpeningSteps)
  let db = await openRecord('many-years')
  await fillLargeRecord(db)
  db = await openRecord('four-times')
  await fillLargeRecord(db, { reports: 1200, metrics: 1200, operations: 800 })

  const open = (userId: string) => ({
    beforeAll: async () => {
      db = await openRecord(userId)
    },
  })
  const result = await bench.compare(
    bench('list', open('many-years'), () => listAnew(db)),
    bench('read and parse', open('many-years'), () => readAndParse(db)),
    bench('list four times as much', open('four-times'), () => listAnew(db)),
    FEW_RUNS,
  )
  const duration = (name: Parameters<typeof result.get>[0]) => result.get(name).latency.min
  expect(duration('list')).toBeLessThan(1000)
  expect(duration('list') / duration('read and parse')).toBeLessThan(4)
  expect(duration('list four times as much') / duration('list')).toBeLessThan(5)
})

test('one trend out of the list, and the pauses while all are computed', async ({ bench }) => {
  provideOpeningSteps(simpleOpeningSteps)
  const db = await openRecord('one-of-many')
  await fillLargeRecord(db)
  const [first] = await listAllTrends()
  const result = await bench.compare(
    bench('list', () => listAnew(db)),
    bench('open one', () => getAllTrend(first!.id)),
    FEW_RUNS,
  )
  const duration = (name: Parameters<typeof result.get>[0]) => result.get(name).latency.min
  expect(duration('open one') / duration('list')).toBeLessThan(0.1)

  const stored = await readStoredTrends(db)
  const shares: number[] = []
  for (let run = 0; run < 7; run += 1) {
    const startedAt = clock.elapsedMs()
    const longestMs = await measureLongestBlockMs(computeTrends(stored))
    shares.push(longestMs / (clock.elapsedMs() - startedAt))
  }
  // A stretch of the app's own comes with every run; one of a busy machine doesn't.
  expect(Math.min(...shares)).toBeLessThan(0.2)
})

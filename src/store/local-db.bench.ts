import { afterEach, beforeEach, expect, test } from 'vitest'
import { databases } from '@/platform/database'
import type { Database } from '@/platform/database.types'
import { clearCurrentUser, getDb, setCurrentUser } from './local-db'
import { provideOpeningSteps } from './opening-steps'
import { simpleOpeningSteps } from './opening-steps.fixture'
import { installRecordSyncSchema } from './schema/record-sync-schema'

const REPORTS = 3_000
const OBSERVATIONS = 60_000
const VALUES_WITHOUT_RANGE = 20_000

const FEW_RUNS = { iterations: 7, time: 0, warmupIterations: 1, warmupTime: 0 }

const numbers = (count: number) => `
  WITH RECURSIVE numbers(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${count})`

const ADD_OBSERVATIONS = `
  INSERT INTO observations (id, indicator_id, indicator_key, indicator_name_zh, canonical_unit,
      observed_at, raw_value, raw_unit, raw_reference_range, normalized_value, normalized_unit,
      hospital_name, report_type, source_report_id, source_report_item_id, created_at)
    ${numbers(OBSERVATIONS)}
    SELECT 'observation-' || n, 'indicator-' || (n % 90), 'key-' || (n % 90), '补体C3', 'g/L',
      '2025-03-05T08:00:00.000Z', n % 100, 'g/L', '0.9-1.8', n % 100, 'g/L',
      '仁济医院', '免疫', 'server-' || (n / 20), 'item-' || n, '2025-03-05T08:00:00.000Z'
    FROM numbers`

let db: Database

beforeEach(async () => {
  provideOpeningSteps(simpleOpeningSteps)
  await openAgain()
  await db.exec('DELETE FROM observations; DELETE FROM record_sync_outbox')
})

afterEach(() => db.close())

/** From a closed file, as at the start of the app. */
async function openAgain() {
  clearCurrentUser()
  setCurrentUser('bench')
  db = await getDb()
}

async function reopen() {
  await db.close()
  await openAgain()
}

test('opening a large record again', async ({ bench }) => {
  await db.transaction(async (tx) => {
    await tx.exec(ADD_OBSERVATIONS)
    await tx.exec(`
      INSERT INTO lab_reports (id, server_id, image_uri, created_at, review_snapshot_json)
        ${numbers(REPORTS)}
        SELECT 'report-' || n, 'server-' || n, 'file:///a.jpg', '2025-03-05T08:00:00.000Z',
          '{"items":"' || hex(zeroblob(2000)) || '"}'
        FROM numbers;
      INSERT INTO user_lab_concept_observations (id, concept_id, source_report_id, report_item_id,
          observed_at, raw_name, raw_value, raw_reference_range, created_at, updated_at)
        ${numbers(VALUES_WITHOUT_RANGE)}
        SELECT 'value-' || n, 'concept-' || (n % 50), 'server-' || (n / 20), 'private-item-' || n,
          '2025-03-05T08:00:00.000Z', '抗核抗体', '阴性', '阴性', '2025-03-05', '2025-03-05'
        FROM numbers;
      DELETE FROM record_sync_outbox;`)
  })

  const result = await bench.compare(
    bench('open', reopen),
    bench('read the values without a range', async () => {
      await db.all('SELECT * FROM user_lab_concept_observations')
    }),
    FEW_RUNS,
  )
  const [open, read] = ['open', 'read the values without a range'] as const
  expect(result.get(open).latency.p50 / result.get(read).latency.p50).toBeLessThan(6)
})

test('what sync costs a large record', async ({ bench }) => {
  const empty = () => db.exec('DELETE FROM observations; DELETE FROM record_sync_outbox')
  const suppress = (value: number) =>
    db.exec(`UPDATE record_sync_runtime SET suppress_capture = ${value}`)
  const result = await bench.compare(
    bench(
      'insert',
      {
        beforeEach: async () => {
          await empty()
          await suppress(1)
        },
      },
      async () => {
        await db.exec(ADD_OBSERVATIONS)
      },
    ),
    bench(
      'insert with capture',
      {
        beforeEach: async () => {
          await empty()
          await suppress(0)
        },
      },
      async () => {
        await db.exec(ADD_OBSERVATIONS)
      },
    ),
    bench(
      'seed',
      {
        beforeEach: async () => {
          await db.exec(`DELETE FROM record_sync_outbox; DELETE FROM migration_meta`)
        },
      },
      async () => {
        await installRecordSyncSchema(db)
      },
    ),
    FEW_RUNS,
  )
  const p50 = (name: 'insert' | 'insert with capture' | 'seed') => result.get(name).latency.p50
  console.log(p50('insert'), p50('insert with capture'), p50('seed'))
})

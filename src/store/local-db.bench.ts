import { afterEach, beforeEach, expect, test } from 'vitest'
import type { Database } from '@/platform/database.types'
import { clearCurrentUser, getDb, setCurrentUser } from '@/store/local-db'
import { provideOpeningSteps } from '@/store/opening-steps'
import { simpleOpeningSteps } from '@/store/opening-steps.fixture'
import { installRecordSyncSchema } from '@/store/schema/record-sync-schema'

const REPORTS = 3_000
const OBSERVATIONS = 60_000
const VALUES_WITHOUT_RANGE = 20_000

const FEW_RUNS = { iterations: 5, time: 0, warmupIterations: 1, warmupTime: 0 }

const numbers = (count: number) => `
  WITH RECURSIVE numbers(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${count})`

const ADD_OBSERVATIONS = `
  INSERT INTO observations (id, indicator_id, indicator_key, indicator_name_zh, canonical_unit,
      observed_at, raw_value, raw_unit, raw_reference_range, normalized_value, normalized_unit,
      hospital_name, report_type, source_report_id, source_report_item_id, created_at)
    ${numbers(OBSERVATIONS)}
    SELECT 'observation-' || n, 'indicator-' || (n % 90), 'key-' || (n % 90), '补体C3', 'g/L',
      '2025-03-05T08:00:00.000Z', n % 100, 'g/L', '0.9-1.8', n % 100, 'g/L',
      '云汀医院', '免疫', 'server-' || (n / 20), 'item-' || n, '2025-03-05T08:00:00.000Z'
    FROM numbers`

let db: Database

beforeEach(async () => {
  provideOpeningSteps(simpleOpeningSteps)
  await openAgain()
  await empty()
})

afterEach(() => db.close())

/** From a closed file, as at the start of the app. */
async function openAgain() {
  clearCurrentUser()
  setCurrentUser('bench')
  db = await getDb()
}

const empty = () => db.exec('DELETE FROM observations; DELETE FROM record_sync_outbox')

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
          '2025-03-05T08:00:00.000Z', '抗核抗体', '阴性', '见说明 ' || (n % 500), '2025-03-05',
          '2025-03-05'
        FROM numbers;
      DELETE FROM record_sync_outbox;`)
  })

  const result = await bench.compare(
    bench('open', { beforeEach: () => db.close() }, openAgain),
    bench('read the values without a range', async () => {
      await db.all('SELECT * FROM user_lab_concept_observations')
    }),
    FEW_RUNS,
  )
  const duration = (name: 'open' | 'read the values without a range') =>
    result.get(name).latency.min
  expect(duration('open') / duration('read the values without a range')).toBeLessThan(1)
})

test('taking a large record into sync', async ({ bench }) => {
  const withoutCapture = async () => {
    await empty()
    await db.exec('DROP TRIGGER IF EXISTS record_sync_observations_insert')
  }
  const withCapture = async () => {
    await empty()
    await installRecordSyncSchema(db)
  }
  const unseeded = () => db.exec('DELETE FROM record_sync_outbox; DELETE FROM migration_meta')

  const insert = () => db.exec(ADD_OBSERVATIONS)
  const result = await bench.compare(
    bench('insert', { beforeEach: withoutCapture }, insert),
    bench('insert with capture', { beforeEach: withCapture }, insert),
    bench('queue all at once', { beforeEach: unseeded }, () => installRecordSyncSchema(db)),
    FEW_RUNS,
  )
  const duration = (name: 'insert' | 'insert with capture' | 'queue all at once') =>
    result.get(name).latency.min
  expect(duration('insert with capture') / duration('insert')).toBeLessThan(12)
  expect(duration('queue all at once') / duration('insert')).toBeLessThan(3)
})

import { expect, test } from 'vitest'
import { getLabCategoryOverview, getMetricsCategories } from '@/metrics/metrics-store'
import { getDb, setCurrentUser } from '@/store/local-db'
import { provideOpeningSteps } from '@/store/opening-steps'
import { simpleOpeningSteps } from '@/store/opening-steps.fixture'
import { fillLargeRecord } from '@/user-metrics/large-record.fixture'

test('opening the Metrics tab on a large record', async ({ bench }) => {
  provideOpeningSteps(simpleOpeningSteps)
  setCurrentUser('many-years')
  const db = await getDb()
  await fillLargeRecord(db)
  // On a trend of the person's own, as for blood pressure twice a day.
  await db.run("UPDATE user_metric_groups SET knowledge_project_key = NULL WHERE id = 'concept-0'")
  await db.run(`
    WITH RECURSIVE typed(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM typed LIMIT 14000)
    INSERT INTO manual_metric_entries (id, metric_id, input_kind, observed_at, result_raw,
      source_kind, created_at, updated_at)
    SELECT 'typed-' || n, 'metric-0', 'numeric', '2026-01-05', '120', 'manual_self', '', ''
    FROM typed`)

  // What was read is kept until something is written.
  const beforeEach = async () => void (await db.run('UPDATE lab_reports SET status = status'))
  const result = await bench.compare(
    bench('boards and lab categories', { beforeEach }, async () => {
      await getMetricsCategories()
      await getLabCategoryOverview()
    }),
    bench('read every observation', async () => {
      await db.all('SELECT * FROM observations')
    }),
    { iterations: 10, time: 0, warmupIterations: 2, warmupTime: 0 },
  )
  const open = result.get('boards and lab categories').latency.min
  expect(open).toBeLessThan(300)
  expect(open / result.get('read every observation').latency.min).toBeLessThan(3)
})

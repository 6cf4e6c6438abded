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

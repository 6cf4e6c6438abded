import { expect, test } from 'vitest'
import { listExportTrendReadModel } from '@/export/trend-read-model'
import { listAllTrends } from '@/trends/all-trends-store'
import { fillLargeRecord } from '@/user-metrics/large-record.fixture'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

test('choosing another range for a report of many years', async ({ bench }) => {
  const db = await openNewRecord()
  await fillLargeRecord(db)
  let year = 2020
  const result = await bench.compare(
    bench('list all trends', async () => {
      await db.run('UPDATE user_metrics SET updated_at = updated_at WHERE rowid = 1')
      await listAllTrends()
    }),
    bench('choose another range', async () => {
      year = year === 2020 ? 2024 : 2020
      await listExportTrendReadModel(`${year}-01-01`)
    }),
    { iterations: 10, time: 0, warmupIterations: 3, warmupTime: 0 },
  )
  const duration = (name: Parameters<typeof result.get>[0]) => result.get(name).latency.min
  expect(duration('choose another range') / duration('list all trends')).toBeLessThan(0.1)
})

import { expect, test } from 'vitest'
import { listLocalLabReportsWithCounts } from '@/reports/lab-report-store'
import { fillLargeRecord } from '@/user-metrics/large-record.fixture'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

const FEW_RUNS = { iterations: 10, time: 0, warmupIterations: 2, warmupTime: 0 }

test('listing the reports of many years with their counts', async ({ bench }) => {
  const db = await openNewRecord()
  await fillLargeRecord(db, { reports: 1000, linesPerReport: 40, metrics: 300 })

  const result = await bench.compare(
    bench('list', () => listLocalLabReportsWithCounts()),
    bench('read all reports', () => db.all('SELECT * FROM lab_reports')),
    FEW_RUNS,
  )
  const duration = (name: Parameters<typeof result.get>[0]) => result.get(name).latency.p50
  expect(duration('list')).toBeLessThan(500)
  expect(duration('list') / duration('read all reports')).toBeLessThan(1)
})

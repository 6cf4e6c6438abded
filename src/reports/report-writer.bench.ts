import { expect, test } from 'vitest'
import { INDICATOR_CATALOG } from '@/indicators/indicator-catalog'
import type { Database } from '@/platform/database.types'
import { writeLocalReport } from '@/reports/report-writer'
import type { ReportItem } from '@/results/report-item'
import { createReportReviewSnapshot } from '@/results/review-snapshot'
import { newId } from '@/store/ids-and-times'
import { fillLargeRecord } from '@/user-metrics/large-record.fixture'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

const FEW_RUNS = { iterations: 30, time: 0, warmupIterations: 3, warmupTime: 0 }

const lines = INDICATOR_CATALOG.slice(0, 60).map(
  ({ key, displayNameZh, canonicalUnit }): ReportItem => ({
    id: key,
    reportId: 'report',
    rawName: displayNameZh,
    indicatorKey: key,
    resultRaw: '5.6',
    referenceRangeRaw: '3.5-5.5',
    unitRaw: canonicalUnit,
    verificationStatus: 'verified',
  }),
)

function save(db: Database, serverId: string) {
  const report = {
    id: serverId,
    serverId,
    imageUri: null,
    hospitalName: '云汀医院',
    departmentName: null,
    doctorName: null,
    reportDate: '2026-01-05',
    reportType: null,
    createdAt: '2026-01-06T08:00:00.000Z',
  }
  const items = lines.map((line) => ({ ...line, id: `${serverId}:${line.id}` }))
  const snapshot = createReportReviewSnapshot(serverId, items)
  return db.transaction((tx) => writeLocalReport(tx, report, snapshot))
}

test('saving a report of 60 lines beside many years of others', async ({ bench }) => {
  const empty = await openNewRecord()
  const large = await openNewRecord()
  await fillLargeRecord(large, { reports: 1000, linesPerReport: 40, metrics: 300 })
  // Each indicator has one trend that its results join by themselves, as in the other record.
  await large.exec(`
    UPDATE user_metric_groups SET knowledge_project_key = NULL
    WHERE rowid NOT IN (
      SELECT min(rowid) FROM user_metric_groups GROUP BY knowledge_project_key
    )`)

  const result = await bench.compare(
    bench('save into an empty record', () => save(empty, newId())),
    bench('save into a large one', () => save(large, newId())),
    bench('save again in an empty record', () => save(empty, 'again')),
    bench('save again in a large one', () => save(large, 'again')),
    FEW_RUNS,
  )
  const duration = (name: Parameters<typeof result.get>[0]) => result.get(name).latency.min
  expect(duration('save into a large one')).toBeLessThan(300)
  expect(duration('save into a large one') / duration('save into an empty record')).toBeLessThan(
    1.5,
  )
  expect(
    duration('save again in a large one') / duration('save again in an empty record'),
  ).toBeLessThan(1.5)
})

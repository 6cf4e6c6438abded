import { expect, test } from 'vitest'
import { INDICATOR_CATALOG } from '@/indicators/indicator-catalog'
import type { Database } from '@/platform/database.types'
import { rebuildLocalReportSnapshotInOpenTransaction } from '@/reports/report-rebuild'
import { saveReviewedReport } from '@/reports/saved-report.fixture'
import type { ReportItem } from '@/results/report-item'
import { createReportReviewSnapshot } from '@/results/review-snapshot'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

const FEW_RUNS = { iterations: 20, time: 0, warmupIterations: 3, warmupTime: 0 }

/** Every other line stands on no built-in indicator's trend. */
const linesOf = (reportId: string) =>
  INDICATOR_CATALOG.slice(0, 40).map(({ key, displayNameZh, canonicalUnit }, n): ReportItem => ({
    id: `${reportId}:${key}`,
    reportId,
    rawName: displayNameZh,
    indicatorKey: n % 2 ? key : null,
    resultRaw: '5.6',
    unitRaw: canonicalUnit,
    verificationStatus: 'verified',
  }))

/** A record with that many reports, all of the same lines on the same trends. */
async function openRecordOf(reports: number) {
  const db = await openNewRecord()
  await saveReviewedReport(linesOf('0'), { id: '0' })
  const places = await db.all<{ metricId: string }>(
    'SELECT metric_id AS metricId FROM user_metric_memberships ORDER BY rowid',
  )
  for (let n = 1; n < reports; n += 1) {
    const lines = linesOf(`${n}`).map((line, index) => ({
      ...line,
      trendTargetMetricId: places[index]!.metricId,
    }))
    await saveReviewedReport(lines, { id: `${n}` })
  }
  return db
}

const rebuild = (db: Database) =>
  db.transaction((tx) =>
    rebuildLocalReportSnapshotInOpenTransaction(
      tx,
      '50',
      createReportReviewSnapshot('50', linesOf('50')),
      { preserveManualMemberships: true, rebuildGrouping: true },
    ),
  )

test('rebuilding one report beside many others', { timeout: 300_000 }, async ({ bench }) => {
  const few = await openRecordOf(100)
  const many = await openRecordOf(1600)
  const result = await bench.compare(
    bench('beside 100', () => rebuild(few)),
    bench('beside 1,600', () => rebuild(many)),
    FEW_RUNS,
  )
  const duration = (name: 'beside 100' | 'beside 1,600') => result.get(name).latency.min
  expect(duration('beside 1,600') / duration('beside 100')).toBeLessThan(1.5)
})

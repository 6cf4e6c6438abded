import { expect, test, vi } from 'vitest'
import { apiClient } from '@/account/api-client'
import { runAllLabTrendsMigration } from '@/reports/older-versions/all-lab-trends-migration'
import { parseReportReviewSnapshot } from '@/results/review-snapshot'
import { fillLargeRecord } from '@/user-metrics/large-record.fixture'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

const FEW_RUNS = { iterations: 3, time: 0, warmupIterations: 1, warmupTime: 0 }

test('migrating 40,000 results of 1,000 reports', { timeout: 120_000 }, async ({ bench }) => {
  const answer = { data: [], status: 200, headers: {} }
  vi.spyOn(apiClient, 'get').mockResolvedValue(answer)
  const db = await openNewRecord()
  await fillLargeRecord(db, { reports: 1000, linesPerReport: 40, metrics: 300 })
  // Half of the reports are as if their lines had never been matched to an indicator.
  await db.exec(`
    UPDATE lab_reports
      SET review_snapshot_json = replace(review_snapshot_json, '"indicatorId":', '"was":')
      WHERE rowid % 2 = 0;
    DELETE FROM observations
      WHERE source_report_id IN (SELECT server_id FROM lab_reports WHERE rowid % 2 = 0)`)
  const forget = () =>
    db.exec(`
      DELETE FROM user_lab_concept_observations;
      DELETE FROM user_lab_concept_aliases;
      DELETE FROM user_lab_concepts`)

  const result = await bench.compare(
    bench('migrate', { beforeEach: forget }, async () => {
      expect(await runAllLabTrendsMigration({ force: true })).toBe(true)
    }),
    bench('read the reports', async () => {
      const reports = await db.all<{ json: string }>(
        'SELECT review_snapshot_json AS json FROM lab_reports',
      )
      expect(reports.map(({ json }) => parseReportReviewSnapshot(json))).toHaveLength(1000)
    }),
    FEW_RUNS,
  )
  const duration = (name: 'migrate' | 'read the reports') => result.get(name).latency.min
  expect(duration('migrate')).toBeLessThan(10_000)
  expect(duration('migrate') / duration('read the reports')).toBeLessThan(15)
})

/*
 * Times the whole seeding against the saving of its lab reports alone, each run on a new record,
 * and fails once the whole takes one and a half times as long or more.
 */
import { expect, test } from 'vitest'
import { seedTenYears } from '@/dev-seed/ten-years'
import { makeLabReports } from '@/dev-seed/ten-years/lab-reports'
import { tellLifeCourse } from '@/dev-seed/ten-years/life-course'
import { createReportSaver } from '@/dev-seed/ten-years/paper-saving'
import { captureAccountSession } from '@/store/account-session'
import { todayISO } from '@/store/ids-and-times'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

/**
 * With a time of zero the iterations alone decide when to stop: three runs of each, with no
 * warm-up.
 */
const ONCE_EACH = { iterations: 3, time: 0, warmupIterations: 0, warmupTime: 0 }

async function saveReportsAlone() {
  const saveReport = createReportSaver(captureAccountSession())
  for (const report of makeLabReports(tellLifeCourse(todayISO()))) await saveReport(report, null)
}

test('filling a record with ten years, and saving its reports alone', async ({ bench }) => {
  const beforeEach = async () => void (await openNewRecord())
  const result = await bench.compare(
    bench('ten years', { beforeEach }, seedTenYears),
    bench('reports alone', { beforeEach }, saveReportsAlone),
    ONCE_EACH,
  )
  // The fastest run is the one that other work on the machine disturbed least.
  const duration = (name: Parameters<typeof result.get>[0]) => result.get(name).latency.min
  expect(duration('ten years') / duration('reports alone')).toBeLessThan(1.5)
}, 600_000)

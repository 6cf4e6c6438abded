import { expect, test } from 'vitest'
import { INDICATOR_CATALOG } from '@/indicators/indicator-catalog'
import { clock } from '@/platform/clock'
import type { ReportItem } from '@/results/report-item'
import {
  createReportTrendSnapshotCache,
  resolveDestinations,
} from '@/review/destinations/report-trends'
import { fillLargeRecord } from '@/user-metrics/large-record.fixture'
import { measureLongestBlockMs } from '@/user-metrics/longest-block.fixture'
import { openNewRecord } from '@/user-metrics/open-record.fixture'
import { loadUserMetricRepositorySnapshot } from '@/user-metrics/repository'

const lines = INDICATOR_CATALOG.slice(0, 60).map((indicator): ReportItem => ({
  id: indicator.key,
  reportId: 'report',
  rawName: indicator.displayNameZh,
  indicatorKey: indicator.key,
  indicator,
  resultRaw: '5.6',
  resultNumeric: 5.6,
  unitRaw: indicator.canonicalUnit,
  verificationStatus: 'unverified',
}))

async function findDestinations(read = loadUserMetricRepositorySnapshot) {
  return resolveDestinations(lines, await createReportTrendSnapshotCache(read).load('report'))
}

test('the destinations of a 60-line report, after many years', async ({ bench }) => {
  await fillLargeRecord(await openNewRecord())
  const shares: number[] = []
  for (let run = 0; run < 9; run += 1) {
    const startedAt = clock.elapsedMs()
    // On a phone the database works beside the engine; in Node it keeps everything waiting.
    const snapshot = await loadUserMetricRepositorySnapshot()
    const longestMs = await measureLongestBlockMs(findDestinations(async () => snapshot))
    shares.push(longestMs / (clock.elapsedMs() - startedAt))
  }
  // A stretch of the app's own comes with every run; one of a busy machine doesn't.
  expect(Math.min(...shares)).toBeLessThan(0.1)

  const result = await bench.compare(
    bench('find the destinations', async () => {
      await findDestinations()
    }),
    bench('read the trends alone', async () => {
      await loadUserMetricRepositorySnapshot()
    }),
    { iterations: 10, time: 0 },
  )
  const duration = (name: Parameters<typeof result.get>[0]) => result.get(name).latency.min
  expect(duration('find the destinations') / duration('read the trends alone')).toBeLessThan(5)
})

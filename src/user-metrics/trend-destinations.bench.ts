import { expect, test } from 'vitest'
import type { ReportItem } from '@/results/report-item'
import { fillLargeRecord } from '@/user-metrics/large-record.fixture'
import { measureLongestBlockMs } from '@/user-metrics/longest-block.fixture'
import { prepareReportTrendIndex } from '@/user-metrics/metric-facts'
import { openNewRecord } from '@/user-metrics/open-record.fixture'
import type { UserMetricRepositorySnapshot } from '@/user-metrics/records'
import { SQLiteUserMetricRepositoryStore } from '@/user-metrics/repository-store'
import { resolveReportTrendOptions } from '@/user-metrics/trend-destinations'

const line: ReportItem = {
  id: 'line',
  reportId: 'report',
  indicatorKey: 'c3',
  rawName: '补体C3',
  resultRaw: '0.9',
  resultNumeric: 0.9,
  unitRaw: 'g/L',
  specimenHint: '血清',
  methodRaw: '免疫比浊法',
  verificationStatus: 'verified',
}

/** The same record as if it were just loaded: nothing is known of its longest lists. */
function forget(snapshot: UserMetricRepositorySnapshot): UserMetricRepositorySnapshot {
  return {
    ...snapshot,
    memberships: [...snapshot.memberships],
    printedNames: [...snapshot.printedNames],
  }
}

test('the trends that a report line could join, after many years', async ({ bench }) => {
  await fillLargeRecord(await openNewRecord())
  const snapshot = await new SQLiteUserMetricRepositoryStore().loadSnapshot({ evidence: true })

  const blocksMs: number[] = []
  for (let run = 0; run < 9; run += 1) {
    blocksMs.push(await measureLongestBlockMs(prepareReportTrendIndex(forget(snapshot))))
  }
  // The median, because the engine tidies up its memory meanwhile.
  expect(blocksMs.sort((a, b) => a - b)[4]).toBeLessThan(16)

  await prepareReportTrendIndex(snapshot)
  const result = await bench.compare(
    bench('prepared', () => {
      resolveReportTrendOptions(line, snapshot)
    }),
    bench('unprepared', () => {
      resolveReportTrendOptions(line, forget(snapshot))
    }),
    { iterations: 50, time: 0 },
  )
  const duration = (name: 'prepared' | 'unprepared') => result.get(name).latency.min
  expect(duration('prepared')).toBeLessThan(10)
  expect(duration('prepared') / duration('unprepared')).toBeLessThan(0.5)
})

/*
 * Repairs the lab history of a seeded ten-year record and then undoes the repair, comparing the
 * exported trends before, between and after. The record is filled once under a stopped clock, and
 * the mocked API hands the repair a service whose answers the test sets before it starts the
 * coordinator. Each point is compared by trend name, printed text, shown value and range, so a
 * repair that touched more than the name would fail.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { seedTenYears } from '@/dev-seed/ten-years'
import { findCatalogEntry } from '@/indicators/catalog-lookup'
import {
  refreshLabHistoryRepair,
  startLabHistoryRepair,
  startLabHistoryRepairCoordinator,
} from '@/lab-repair/repair-coordinator'
import { createRepairService } from '@/lab-repair/repair-service.fixture'
import { undoLastLabHistoryRepair } from '@/lab-repair/undo-repair'
import { runClock, stopClock } from '@/platform/clock.node'
import { getLabHistoryRepairUiState } from '@/reports/repair-state'
import { getCurrentUserId } from '@/store/local-db'
import { listAllTrendDetailsForExport } from '@/trends/all-trends-store'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

const service = createRepairService()
// Vitest lifts this call above the imports, so the factory must not read service itself; the inner
// arrow reads it only once the API is asked for.
vi.mock('@/lab-repair/lab-history-repair-api', () => ({
  labHistoryRepairApi: () => service.api,
}))

beforeAll(async () => {
  stopClock('2026-03-10T19:30:00')
  await openNewRecord()
  await seedTenYears()
}, 120_000)
afterAll(runClock)

/** Each result as its trend shows it, by the name of the trend. */
async function readResults() {
  const trends = await listAllTrendDetailsForExport()
  return trends.flatMap(({ displayName, series }) =>
    series.flatMap(({ points, standardUnitRaw }) =>
      points.map((point) => ({
        trend: displayName,
        comparedIn: standardUnitRaw,
        line: `${point.reportId} ${point.rawName}`,
        date: point.observedAt,
        printed: [point.resultRaw, point.unitRaw, point.referenceRangeRaw, point.flagRaw],
        shown: [point.normalizedValue, point.normalizedUnit],
        range: [point.referenceLow, point.referenceHigh],
      })),
    ),
  )
}

const VITAMIN_C = {
  id: 'service-vitamin-c',
  key: 'urine_vitamin_c',
  displayNameZh: '尿维生素C',
  trendable: true,
  projectKey: 'urine_vitamin_c',
}

/** One hospital prints "维生素C" where another prints "尿维生素C"; of all other lines the service says what is known. */
const decide: typeof service.decide = ({ rawName, oldIndicatorId }) => {
  if (rawName.includes('维生素C')) return { coreTrendDecision: 'include', indicator: VITAMIN_C }
  // An old id "indicator-x" is looked up as "x", and the answer keeps the old id, so that such a
  // line stays on its trend.
  const entry = findCatalogEntry(oldIndicatorId?.replace('indicator-', ''))
  return entry ? { indicator: { ...entry, id: oldIndicatorId! } } : null
}

test('a repair of ten years joins what belongs together, and its undo parts it', async () => {
  const before = await readResults()
  const joined = before.filter(({ trend }) => trend.includes('维生素C'))
  expect(before.length).toBeGreaterThan(8000)
  // Two names must exist beforehand, or the joining below would prove nothing.
  expect(new Set(joined.map(({ trend }) => trend)).size).toBe(2)

  service.decide = decide
  const userId = getCurrentUserId()!
  const stop = startLabHistoryRepairCoordinator(userId)
  await refreshLabHistoryRepair()
  await startLabHistoryRepair(userId)
  await refreshLabHistoryRepair()
  await refreshLabHistoryRepair()
  const { completionPending, changedItems } = getLabHistoryRepairUiState()
  // If nothing is pending, the expression is false instead of a number, and the matcher fails on
  // that too.
  expect(completionPending && changedItems).toBeGreaterThan(joined.length)
  // The lookup goes by object identity, which holds because filter kept the very objects of the
  // first reading.
  const expected = before.map((result) =>
    joined.includes(result) ? { ...result, trend: '尿维生素C' } : result,
  )
  expect(sort(await readResults())).toEqual(sort(expected))

  expect(await undoLastLabHistoryRepair(userId)).toBe(changedItems)
  expect(sort(await readResults())).toEqual(sort(before))
  stop()
}, 60_000)

/**
 * Joined trends list their points in another order, so both sides are put in order by report and
 * printed name; the copy leaves the given array as it was.
 */
const sort = (results: Awaited<ReturnType<typeof readResults>>) =>
  [...results].sort((one, other) => (one.line < other.line ? -1 : 1))

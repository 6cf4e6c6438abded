/*
 * Runs the repair coordinator from offer to closed notice against the HTTP service of the fixture,
 * with a signed-in account, a database and a stopped clock. The test saves two reports, lets the
 * service offer a repair, and then refreshes again and again, since each refresh takes the run a
 * step further only as far as the service has got. The coordinator that the test starts is kept in
 * `stop`, so that it is ended even when an expectation fails.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { requests, service } from '@/account/service.fixture'
import {
  acknowledgeLabHistoryRepairNotice,
  hasMandatoryInitialLabHistoryRepair,
  refreshLabHistoryRepair,
  startLabHistoryRepair,
  startLabHistoryRepairCoordinator,
} from '@/lab-repair/repair-coordinator'
import { passTime, runClock, stopClock } from '@/platform/clock.node'
import type { Database } from '@/platform/database.types'
import { signInAnew } from '@/reports/papers/signed-in.fixture'
import { getLabHistoryRepairUiState } from '@/reports/repair-state'
import { crp, iron, readResults, saveReviewedReport } from '@/reports/saved-report.fixture'
import { getCurrentUserId } from '@/store/local-db'

// `vi.mock` is hoisted above the imports, so the factory loads the fixture itself instead of using
// the `service` imported above.
vi.mock('@/account/service-address', async () => ({
  API_BASE_URL: (await import('@/account/service.fixture')).service.url,
}))

let db: Database
let email: string
/**
 * Does nothing until a coordinator runs, so `afterEach` can call it after a failure at any point.
 */
let stop = () => {}

beforeEach(async () => {
  stopClock('2026-03-10T10:00:00Z')
  ;({ db, email } = await signInAnew())
})
afterEach(() => {
  stop()
  runClock()
})

test('the service and the phone repair the reports together', async () => {
  for (const [id, rawName] of Object.entries({ a: '24H m-P', b: 'Urine protein, 24 h' })) {
    const protein = { ...iron, id: `${id}-1`, rawName, unitRaw: 'mg/24h' }
    await saveReviewedReport([protein, { ...crp, id: `${id}-2` }], { id })
  }
  expect(await hasMandatoryInitialLabHistoryRepair()).toBe(false)
  service.offerRepair(email)
  expect(await hasMandatoryInitialLabHistoryRepair()).toBe(true)

  const userId = getCurrentUserId()!
  stop = startLabHistoryRepairCoordinator(userId)
  await refreshLabHistoryRepair()
  await startLabHistoryRepair(userId)
  await refreshLabHistoryRepair()
  // The clock stands still by itself; without these seconds, waits that go by it would never end.
  while (!getLabHistoryRepairUiState().completionPending) {
    passTime(1000)
    await refreshLabHistoryRepair()
  }
  expect(getLabHistoryRepairUiState().changedItems).toBe(2)
  // Each report has two lines, so the third result is the first line of report b. It must share
  // the trend of a-1 despite its other name.
  const [first, , second] = await readResults(db)
  expect([first, second]).toMatchObject([
    { line: 'a-1', kind: 'core', value: '12' },
    { line: 'b-1', kind: 'core', trend: first?.trend },
  ])

  await acknowledgeLabHistoryRepairNotice(userId)
  await vi.waitFor(() => expect(requests().at(-1)).toMatch(/notice-ack$/))
  await refreshLabHistoryRepair()
  expect(getLabHistoryRepairUiState()).toMatchObject({ phase: 'idle', isAvailable: false })
})

import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { seedTenYears } from '@/dev-seed/ten-years'
import {
  refreshLabHistoryRepair,
  startLabHistoryRepair,
  startLabHistoryRepairCoordinator,
} from '@/lab-repair/repair-coordinator'
import { createRepairService } from '@/lab-repair/repair-service.fixture'
import { undoLastLabHistoryRepair } from '@/lab-repair/undo-repair'
import { runClock, stopClock } from '@/platform/clock.node'
import type { Database } from '@/platform/database.types'
import { getLabHistoryRepairUiState } from '@/reports/repair-state'
import { getCurrentUserId } from '@/store/local-db'
import { trendsApi } from '@/trends/trends-api'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

const service = createRepairService()
vi.mock('@/lab-repair/lab-history-repair-api', () => ({
  labHistoryRepairApi: () => service.api,
}))

let db: Database

beforeAll(async () => {
  stopClock('2026-03-10T19:30:00')
  db = await openNewRecord()
  await seedTenYears()
}, 120_000)
afterAll(runClock)

/** Each result as it is printed, as it is compared with others, and when it was taken. */
const readValues = () =>
  db.all(`
    SELECT source_report_item_id AS line, observed_at, raw_value, raw_unit, raw_reference_range,
      raw_flag, normalized_value, normalized_unit, normalized_ref_low, normalized_ref_high
    FROM observations
    UNION ALL
    SELECT report_item_id, observed_at, raw_value, raw_unit, raw_reference_range, raw_flag,
      normalized_value, normalized_unit, normalized_ref_low, normalized_ref_high
    FROM user_lab_concept_observations
    ORDER BY line`)

const countOnTrends = async () => {
  const { data: trends } = await trendsApi.listUniversal()
  return Object.fromEntries(trends.map(({ displayName, count }) => [displayName, count]))
}

test('a repair of ten years joins what belongs together, and changes no result', async () => {
  const values = await readValues()
  const { 尿维生素C: first, 维生素C: second, ...others } = await countOnTrends()
  expect([values.length > 8000, first! > 0, second! > 0]).toEqual([true, true, true])
  const vitaminC = {
    id: 'service-vitamin-c',
    key: 'urine_vitamin_c',
    displayNameZh: '尿维生素C',
    trendable: true,
    projectKey: 'urine_vitamin_c',
  }
  service.decide = ({ rawName }) =>
    rawName.includes('维生素C') ? { coreTrendDecision: 'include', indicator: vitaminC } : null

  const userId = getCurrentUserId()!
  const stop = startLabHistoryRepairCoordinator(userId)
  await refreshLabHistoryRepair()
  await startLabHistoryRepair(userId)
  await refreshLabHistoryRepair()
  await refreshLabHistoryRepair()
  expect(getLabHistoryRepairUiState()).toMatchObject({
    completionPending: true,
    changedItems: first! + second!,
  })
  expect(await readValues()).toEqual(values)
  expect(await countOnTrends()).toEqual({ ...others, 尿维生素C: first! + second! })

  expect(await undoLastLabHistoryRepair(userId)).toBe(first! + second!)
  expect(await readValues()).toEqual(values)
  expect(await countOnTrends()).toEqual({ ...others, 尿维生素C: first, 维生素C: second })
  stop()
}, 60_000)

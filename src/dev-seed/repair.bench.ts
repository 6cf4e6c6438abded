import { beforeAll, expect, test, vi } from 'vitest'
import { seedTenYears } from '@/dev-seed/ten-years'
import { collectReportUploads } from '@/lab-repair/manifest-store'
import { createRepairService } from '@/lab-repair/repair-service.fixture'
import { takeNextStep } from '@/lab-repair/repair-steps'
import { createRepairWork } from '@/lab-repair/repair-work'
import type { Database } from '@/platform/database.types'
import { captureAccountSession } from '@/store/account-session'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

const service = createRepairService()
vi.mock('@/lab-repair/lab-history-repair-api', () => ({
  labHistoryRepairApi: () => service.api,
}))

let db: Database

beforeAll(async () => {
  db = await openNewRecord()
  await seedTenYears()
}, 600_000)

const SOME_RUNS = { iterations: 10, time: 0, warmupIterations: 2, warmupTime: 0 }

async function readSnapshots() {
  const reports = await db.all<{ json: string }>(
    'SELECT review_snapshot_json AS json FROM lab_reports',
  )
  return reports.map(({ json }) => JSON.parse(json))
}

test('collecting the manifest of ten years', { timeout: 300_000 }, async ({ bench }) => {
  const session = captureAccountSession()
  const result = await bench.compare(
    bench('manifest', async () => void (await collectReportUploads(session))),
    bench('JSON', async () => void (await readSnapshots()).map((one) => JSON.stringify(one))),
    SOME_RUNS,
  )
  const duration = (name: 'manifest' | 'JSON') => result.get(name).latency.min
  expect(duration('manifest') / duration('JSON')).toBeLessThan(4)
})

test('a pass without a run over an unchanged record', { timeout: 300_000 }, async ({ bench }) => {
  const work = createRepairWork(captureAccountSession())
  const passAfterReturn = () => {
    work.memory.restsUntilMs = 0
    return takeNextStep(work)
  }
  const result = await bench.compare(
    bench('pass', passAfterReturn),
    bench('snapshots', async () => void (await readSnapshots())),
    SOME_RUNS,
  )
  const duration = (name: 'pass' | 'snapshots') => result.get(name).latency.min
  expect(duration('pass') / duration('snapshots')).toBeLessThan(0.01)
})

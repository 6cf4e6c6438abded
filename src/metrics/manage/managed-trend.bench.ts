import { expect, test } from 'vitest'
import { loadManagedTrend } from '@/metrics/manage/managed-trend'
import { getCurrentUserId, setCurrentUser } from '@/store/local-db'
import { fillLargeRecord } from '@/user-metrics/large-record.fixture'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

const FEW_RUNS = { iterations: 50, time: 0, warmupIterations: 5, warmupTime: 0 }

async function recordOfYears(years: number) {
  await fillLargeRecord(await openNewRecord(), { metrics: 160, reports: years * 35 })
  return getCurrentUserId()!
}

test('the management of a trend, after one year and after ten', async ({ bench }) => {
  const [one, ten] = [await recordOfYears(1), await recordOfYears(10)]
  const manage = (name: string, userId: string) =>
    bench(name, { beforeAll: () => setCurrentUser(userId) }, async () => {
      const { recordCount } = await loadManagedTrend('group:concept-5')
      expect(recordCount).toBeGreaterThan(userId === ten ? 80 : 5)
    })
  const result = await bench.compare(manage('one year', one), manage('ten years', ten), FEW_RUNS)
  const duration = (name: Parameters<typeof result.get>[0]) => result.get(name).latency.min
  expect(duration('ten years') / duration('one year')).toBeLessThan(1.5)
})

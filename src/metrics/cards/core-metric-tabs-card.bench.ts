import { expect, test } from 'vitest'
import { itemsInPeriod } from '@/metrics/metric-item'
import { metricsApi } from '@/metrics/metrics-store'
import { getDb, setCurrentUser } from '@/store/local-db'
import { provideOpeningSteps } from '@/store/opening-steps'
import { simpleOpeningSteps } from '@/store/opening-steps.fixture'
import { buildCoreMetricTrendPresentation } from '@/trends/core-metric-presentation'
import { describeOverview } from '@/trends/tracks/overview-model'
import { fillLargeRecord } from '@/user-metrics/large-record.fixture'

test('the cards of the largest lab category', async ({ bench }) => {
  provideOpeningSteps(simpleOpeningSteps)
  setCurrentUser('many-years')
  await fillLargeRecord(await getDb())
  const { items } = (await metricsApi.getLabDetail('biochem')).data
  expect(items.length).toBeGreaterThan(20)

  const result = await bench.compare(
    bench('work out what the cards show', () => {
      for (const item of itemsInPeriod(items, 36_000)) {
        const { tracks, primaryResultType } = buildCoreMetricTrendPresentation(item)
        const choice = { unitTrack: null, resultType: null }
        describeOverview(tracks, primaryResultType, 'tabs', choice)
      }
    }),
    bench('read the results', async () => {
      await metricsApi.getLabDetail('biochem')
    }),
    { iterations: 20, time: 0, warmupIterations: 3, warmupTime: 0 },
  )
  const [cards, reading] = ['work out what the cards show', 'read the results'] as const
  expect(result.get(cards).latency.min / result.get(reading).latency.min).toBeLessThan(1)
})

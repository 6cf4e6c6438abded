import { expect, test } from 'vitest'
import { INDICATOR_CATALOG } from '@/indicators/indicator-catalog'
import { arrangeTrends, createTrendSearch } from '@/metrics/all-trends/all-trends-list'
import { trendWith } from '@/metrics/all-trends/trend-summary.fixture'

test('the rows for a search among 2,000 trends', async ({ bench }) => {
  const items = Array.from({ length: 2000 }, (_, n) => {
    const { displayNameZh } = INDICATOR_CATALOG[n % INDICATOR_CATALOG.length]!
    return trendWith({
      canonicalName: `group:${n}`,
      displayName: `${displayNameZh} ${n}`,
      isCustom: n % 10 === 0,
    })
  })
  const favorites = items
    .filter((_, n) => n % 40 === 0)
    .map(({ canonicalName }) => ({ canonicalName, favoritedAt: '2026-01-05' }))
  const search = createTrendSearch(items)
  expect(arrangeTrends(search('1'), favorites).length).toBeGreaterThan(1000)

  const result = await bench.compare(
    // More than half of the trends have this digit.
    bench('search', () => void arrangeTrends(search('1'), favorites)),
    bench('lower-case the names', () =>
      void items.map(({ displayName }) => displayName.toLowerCase())),
    { iterations: 200, time: 0 },
  )
  const duration = (name: Parameters<typeof result.get>[0]) => result.get(name).latency.min
  expect(duration('search') / duration('lower-case the names')).toBeLessThan(5)
})

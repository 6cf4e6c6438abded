import { expect, test } from 'vitest'
import { describeTrend } from '@/review/destinations/destination-texts'
import type { ReportTrendTarget } from '@/user-metrics/trend-destinations'

test('a trend to choose has the unit that stands beside its results', () => {
  const trend: Partial<ReportTrendTarget> = { standardUnitRaw: '10^9/L', resultCount: 3 }
  expect(describeTrend(trend as ReportTrendTarget, false)).toBe('×10⁹/L · 3 条记录')
})

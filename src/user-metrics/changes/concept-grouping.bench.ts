import { expect, test } from 'vitest'
import { planGroupingsInto } from '@/user-metrics/changes/concept-grouping'
import {
  conceptGroupingOption,
  resolveGroupingSelection,
} from '@/user-metrics/changes/grouping-selection'
import { fillLargeRecord } from '@/user-metrics/large-record.fixture'
import { openNewRecord } from '@/user-metrics/open-record.fixture'
import type { UserMetricRepositorySnapshot } from '@/user-metrics/records'
import { loadUserMetricRepositorySnapshot } from '@/user-metrics/repository'
import { countUserMetricRecords } from '@/user-metrics/snapshot-queries'

test('what a trend could be joined with, among 400 others', async ({ bench }) => {
  await fillLargeRecord(await openNewRecord(), { metrics: 450 })
  let snapshot: UserMetricRepositorySnapshot
  const load = async () => {
    snapshot = await loadUserMetricRepositorySnapshot()
  }
  const result = await bench.compare(
    bench('plan', { beforeEach: load }, () => {
      const counts = countUserMetricRecords(snapshot)
      const [primary, ...others] = snapshot.groups
      const planJoining = planGroupingsInto(
        snapshot,
        resolveGroupingSelection(snapshot, primary!.id),
      )
      const candidates = others.map((group) => ({
        ...conceptGroupingOption(snapshot, group, counts),
        plan: planJoining(resolveGroupingSelection(snapshot, group.id)),
      }))
      expect(candidates.length).toBeGreaterThan(400)
    }),
    bench('load', load),
    { iterations: 10, time: 0, warmupIterations: 3, warmupTime: 0 },
  )
  expect(result.get('plan').latency.min / result.get('load').latency.min).toBeLessThan(2)
})

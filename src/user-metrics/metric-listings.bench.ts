/*
 * Times the lists of trends, series and records against loading the repository snapshot twice in
 * the same comparison, so that the limits are ratios and hold on slow and fast machines alike. One
 * large record is filled before the comparison and read by the benchmarks without being changed.
 * The shortest latency counts, because it is the run that was least disturbed.
 */
import { expect, test } from 'vitest'
import { fillLargeRecord } from '@/user-metrics/large-record.fixture'
import { listUserMetricConceptGroupingCandidates } from '@/user-metrics/metric-listings'
import {
  listCompatibleMergeTargets,
  listLogicalReassignTargets,
} from '@/user-metrics/metric-targets'
import { openNewRecord } from '@/user-metrics/open-record.fixture'
import {
  listUserMetricMembershipPreviews,
  listUserMetricRecordPreviews,
} from '@/user-metrics/record-listings'
import { loadUserMetricRepositorySnapshot } from '@/user-metrics/repository'

/**
 * With both times at zero the counts alone decide: 3 runs to warm up, then 10 that are measured.
 */
const FEW_RUNS = { iterations: 10, time: 0, warmupIterations: 3, warmupTime: 0 }

test('the lists that the person waits for, after many years', async ({ bench }) => {
  await fillLargeRecord(await openNewRecord(), { metrics: 450 })
  const metricId = 'metric-5'
  // The selection needs a membership that is really stored, since the list of targets refuses
  // unknown ids.
  const results = await listUserMetricMembershipPreviews([metricId])
  const selection = {
    sourceMetricId: metricId,
    membershipIds: [results[0]!.id],
    manualEntryIds: [],
  }
  const result = await bench.compare(
    // Takes about as long as the lists, so that whatever else the machine does slows down both alike.
    bench('load twice', async () => {
      for (let time = 0; time < 2; time++) await loadUserMetricRepositorySnapshot()
    }),
    bench('candidates', async () => {
      const candidates = await listUserMetricConceptGroupingCandidates('concept-5')
      // Keeps a short or empty list from passing as a fast one.
      expect(candidates.length).toBeGreaterThan(400)
    }),
    bench('reassign targets', async () => void (await listLogicalReassignTargets(selection))),
    bench('merge targets', async () => void (await listCompatibleMergeTargets(metricId))),
    bench('records', async () => void (await listUserMetricRecordPreviews([metricId]))),
    FEW_RUNS,
  )
  const loadTwiceMs = result.get('load twice').latency.min
  for (const name of ['candidates', 'reassign targets', 'merge targets'] as const) {
    expect(result.get(name).latency.min / loadTwiceMs).toBeLessThan(1.5)
  }
  // A tenth of two loads is a fifth of one, so this list fails as soon as it loads the whole
  // snapshot.
  expect(result.get('records').latency.min / loadTwiceMs).toBeLessThan(0.1)
})

/*
 * Runs merge and unmerge plans against small in-memory snapshots and compares the resulting rows.
 * One merge is carried out at load time, and the first three tests continue from its snapshot,
 * each taking it back under different conditions. The last test covers pairs of series that must
 * be refused.
 */
import { expect, test } from 'vitest'
import { findRow } from '@/store/row-look-up'
import { reassignUserMetricMemberships } from '@/user-metrics/changes/record-reassignment'
import { renameUserMetric } from '@/user-metrics/changes/renaming'
import { mergeUserMetrics, unmergeUserMetrics } from '@/user-metrics/changes/series-merging'
import type { UserMetric } from '@/user-metrics/records'
import { change, type SeriesSketch, snapshotOf, visible } from '@/user-metrics/snapshot.fixture'

/**
 * The result kind matters: a target with results but without this kind is refused as protected in
 * the table at the end.
 */
const own = { results: 2, resultKind: 'user_concept_observation' } as const
const typed = { originKind: 'manual' } as const

const request = { sourceMetricId: 'from', targetMetricId: 'to' }
const start = {
  ...snapshotOf([
    {
      id: 'from',
      ...own,
      rules: [{}],
      metric: { specimenFamily: 'blood', methodKeys: ['b', 'a'] },
    },
    { id: 'to', ...own, metric: { standardUnitRaw: 'g/L', methodKeys: ['a', 'b'] } },
    { id: 'other' },
  ]),
  manualEntries: [{ id: 'typed-in', metricId: 'from', updatedAt: '' }],
}
/**
 * Shared by several tests, so each must build on this snapshot and leave it unmodified.
 */
const merged = change(start, mergeUserMetrics(request))

test('a merged series hands everything but its typed-in values on, until that is taken back', () => {
  const { snapshot, result } = merged
  // Both rows are revised once, from 1 to 2. The target had no specimen family and takes the
  // source's, while its own method keys come first, so b, a adds nothing to a, b.
  expect(snapshot.metrics).toMatchObject([
    { id: 'from', state: 'merged', mergedIntoId: 'to', revision: 2 },
    { id: 'to', state: 'active', specimenFamily: 'blood', methodKeys: ['a', 'b'], revision: 2 },
    start.metrics[2]!,
  ])
  expect(snapshot.memberships.map(({ metricId }) => metricId)).toEqual(['to', 'to', 'to', 'to'])
  expect(snapshot.rules).toMatchObject([{ metricId: 'to' }])
  expect(snapshot.manualEntries).toEqual(start.manualEntries)

  const undone = change(snapshot, unmergeUserMetrics(result.id))
  // Two memberships and one typed-in value make three. The rule goes back too but is not counted.
  expect(undone.result).toEqual({ restored: 3, skipped: 0, review: 0 })
  expect(visible(undone.snapshot)).toEqual(visible(start))
  expect(() => change(undone.snapshot, unmergeUserMetrics(result.id))).toThrow(
    'USER_METRIC_MERGE_ALREADY_UNDONE',
  )
})

test('taking a merge back leaves alone what was changed since', () => {
  // The rename lifts the target to revision 3, one more than the merge itself accounts for.
  const { snapshot: renamed } = change(merged.snapshot, renameUserMetric('to', 'new name'))
  const { snapshot: moved } = change(
    renamed,
    reassignUserMetricMemberships({ membershipIds: ['from-result-0'], targetMetricId: 'other' }),
  )
  const { result, snapshot } = change(moved, unmergeUserMetrics(merged.result.id))
  // One membership and the typed-in value are restored, 2 of the 3 recorded, which leaves 1
  // skipped. The renamed target is the 1 for review.
  expect(result).toEqual({ restored: 2, skipped: 1, review: 1 })
  expect(findRow(snapshot.metrics, 'id', 'to')).toMatchObject({ displayName: 'new name' })
  expect(snapshot.memberships).toMatchObject([
    { id: 'from-result-0', metricId: 'other' },
    { id: 'from-result-1', metricId: 'from' },
    { metricId: 'to' },
    { metricId: 'to' },
  ])
})

test('a series comes back in the trend in which its concept is by then', () => {
  // A handwritten plan moves only the concept's group membership, so the series link still names
  // the former trend when the merge is taken back.
  const { snapshot: moved } = change(merged.snapshot, (before) => ({
    result: null,
    changes: { groupMembers: [{ ...before.groupMembers[0]!, groupId: 'other' }] },
  }))
  const { snapshot } = change(moved, unmergeUserMetrics(merged.result.id))
  expect(snapshot.groupSeriesLinks[0]).toMatchObject({ metricId: 'from', groupId: 'other' })
})

test.each<[string, Partial<UserMetric>, Partial<SeriesSketch>]>([
  ['USER_METRIC_MANUAL_TARGET_FORBIDDEN', {}, { metric: typed }],
  ['USER_METRIC_CORE_GROUP_PROTECTED', {}, { results: 1 }],
  ['UNIT_NOT_CONVERTIBLE', {}, { metric: { standardUnitRaw: 'mmol/L' } }],
  ['USER_METRIC_NOT_ACTIVE', { state: 'archived' }, {}],
])('%s: %o is not merged into %o', (code, metric, target) => {
  const record = snapshotOf([
    { id: 'from', metric },
    { id: 'to', ...target },
  ])
  // The checks sit inside the plan, so the error appears when the plan is run and not when it is
  // made.
  expect(() => change(record, mergeUserMetrics(request))).toThrow(code)
})

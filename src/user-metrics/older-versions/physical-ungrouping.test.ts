import { expect, test } from 'vitest'
import { findRow } from '@/store/row-look-up'
import { revise, type UserMetricChangeSet } from '@/user-metrics/change-set'
import { groupUserMetricConcepts } from '@/user-metrics/changes/trend-grouping'
import { dissolveUserMetricGroup } from '@/user-metrics/changes/ungrouping'
import { migrateLegacyPhysicalUserMetricGroups } from '@/user-metrics/older-versions/legacy-metric-merge-migration'
import { legacyGroupUserMetricConcepts } from '@/user-metrics/older-versions/physical-grouping'
import { ungroupUserMetricConcepts } from '@/user-metrics/older-versions/physical-ungrouping'
import { openNewRecord } from '@/user-metrics/open-record.fixture'
import type { UserMetricRepositorySnapshot } from '@/user-metrics/records'
import { SQLiteUserMetricRepositoryStore } from '@/user-metrics/repository-store'
import { change, snapshotOf, visible } from '@/user-metrics/snapshot.fixture'

type Snapshot = UserMetricRepositorySnapshot

const own = { results: 2, resultKind: 'user_concept_observation' } as const
const words = { valueKind: 'ordinal' } as const

/** Two series of one concept fit the other's, and a third does not. */
const start = snapshotOf([
  { id: 'to', ...own, metric: { methodKeys: ['a'] } },
  { id: 'in', ...own, rules: [{}], metric: { specimenFamily: 'blood' } },
  { id: 'too', ...own, metric: { conceptId: 'in' } },
  { id: 'words', ...own, metric: { ...words, conceptId: 'in' } },
])

const request = { sourceConceptId: 'in', targetConceptId: 'to', displayName: 'Both' }
const { snapshot: joined, result } = change(start, legacyGroupUserMetricConcepts(request))
const undo = (snapshot: Snapshot) =>
  change(snapshot, ungroupUserMetricConcepts(result.operation.id))
const write = (changes: UserMetricChangeSet) =>
  change(joined, () => ({ result: null, changes })).snapshot

const homes = ({ memberships }: Snapshot) =>
  Object.fromEntries(memberships.map(({ id, metricId }) => [id, metricId]))

test('series that fit become one, and are themselves again after the undo', () => {
  expect(joined.metrics).toMatchObject([
    { id: 'to', state: 'active', specimenFamily: 'blood', revision: 3 },
    { id: 'in', conceptId: 'to', state: 'merged', mergedIntoId: 'to' },
    { id: 'too', conceptId: 'to', state: 'merged', mergedIntoId: 'to' },
    { id: 'words', conceptId: 'to', state: 'active' },
  ])
  expect(new Set(Object.values(homes(joined)))).toEqual(new Set(['to', 'words']))
  expect(joined.rules).toMatchObject([{ metricId: 'to' }])

  const undone = undo(joined)
  expect(undone.result).toEqual({ restored: 8, skipped: 0, review: 0 })
  expect(visible(undone.snapshot)).toEqual(visible(start))
  expect(() => undo(undone.snapshot)).toThrow('USER_METRIC_GROUP_ALREADY_UNDONE')
})

test('an undo leaves alone what was changed since', () => {
  const [to, , , wordsNow] = joined.metrics
  const moved = {
    ...joined.memberships.find(({ id }) => id === 'in-result-0')!,
    operationId: 'later',
  }
  const { result: counts, snapshot } = undo(
    write({
      concepts: [revise(findRow(joined.concepts, 'id', 'to')!, { displayName: 'renamed' }, '')],
      metrics: [
        revise(to!, { displayName: 'renamed' }, ''),
        revise(wordsNow!, { state: 'archived' }, ''),
      ],
      memberships: [moved],
    }),
  )
  expect(counts).toEqual({ restored: 6, skipped: 2, review: 2 })
  expect(findRow(snapshot.concepts, 'id', 'to')?.displayName).toBe('renamed')
  expect(snapshot.metrics).toMatchObject([
    { displayName: 'renamed', specimenFamily: 'blood' },
    { conceptId: 'in', state: 'active', mergedIntoId: null },
    { conceptId: 'in', state: 'active', mergedIntoId: null },
    { conceptId: 'to', state: 'archived' },
  ])
  expect(homes(snapshot)).toEqual({ ...homes(start), 'in-result-0': 'to' })
})

test('what can’t be merged isn’t', () => {
  const specimens = snapshotOf([
    { id: 'to', metric: { specimenFamily: 'urine' } },
    { id: 'in', metric: { specimenFamily: 'blood' } },
  ])
  expect(() => change(specimens, legacyGroupUserMetricConcepts(request))).toThrow(
    'SPECIMEN_CONFLICT',
  )
})

test('merges that the next start has taken back are not taken back again', async () => {
  const db = await openNewRecord()
  const store = new SQLiteUserMetricRepositoryStore()
  await store.transaction((inside) => inside.apply(joined))
  expect(await migrateLegacyPhysicalUserMetricGroups(db)).toBe(1)

  const migrated = await store.loadSnapshot({ evidence: true })
  expect(migrated.groupMembers.map(({ groupId }) => groupId).slice(0, 2)).toEqual(['to', 'to'])
  expect(() => undo(migrated)).toThrow('USER_METRIC_GROUP_ALREADY_UNDONE')
  // The trend that was made of them can be taken apart like any other.
  const { snapshot } = change(migrated, dissolveUserMetricGroup('to'))
  const { concepts, metrics, memberships, rules } = visible(start)
  expect(visible(snapshot)).toMatchObject({ concepts, metrics, memberships, rules })
  expect(snapshot.groupMembers.map(({ groupId }) => groupId)).toEqual(
    start.groupMembers.map(({ groupId }) => groupId),
  )
})

test('a trend that was joined without merges is not for this undo', () => {
  const { snapshot, result: grouping } = change(
    start,
    groupUserMetricConcepts({ incomingGroupId: 'in', primaryGroupId: 'to', displayName: 'Both' }),
  )
  const plan = ungroupUserMetricConcepts(grouping.operation.id)
  expect(() => change(snapshot, plan)).toThrow('USER_METRIC_GROUP_OPERATION_INVALID')
})

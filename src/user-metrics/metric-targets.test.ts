/*
 * Checks where records and whole series may go, mostly on a snapshot in memory, and once through a
 * stored record for the ranked list. One set of sketches serves both: the series differ from c3 in
 * specimen, unit, origin or name, so that each rule has a series that it lets through or holds
 * back. The names that are digits make the sorted results easy to foresee.
 */
import { expect, test } from 'vitest'
import { idsOf } from '@/store/row-look-up'
import {
  dedupeCompatibleReassignTargets,
  filterCompatibleMergeTargets,
  filterCompatibleReassignTargets,
  listLogicalReassignTargets,
  metricAsTrendSearchItem,
} from '@/user-metrics/metric-targets'
import { openNewRecord } from '@/user-metrics/open-record.fixture'
import type { UserMetric } from '@/user-metrics/records'
import { SQLiteUserMetricRepositoryStore } from '@/user-metrics/repository-store'
import { type SeriesSketch, snapshotOf } from '@/user-metrics/snapshot.fixture'
import { resolveReportTrendOptions } from '@/user-metrics/trend-destinations'

const typed = { originKind: 'manual' } as const
const inUnits = { standardUnitRaw: 'IU/L' }
const ofC3 = { linkedIndicatorKey: 'c3' }
const sketches: SeriesSketch[] = [
  { id: 'c3', results: 1, metric: { ...ofC3, specimenFamily: 'blood' } },
  { id: 'urine-c3', name: '5', metric: { ...ofC3, specimenFamily: 'urine' } },
  { id: 'c3-in-units', name: '4', metric: { ...ofC3, ...inUnits } },
  { id: 'in-units', metric: inUnits },
  { id: 'typed', name: 'C 3', metric: typed },
  { id: 'also-c3', name: 'C3' },
  { id: 'other', name: '1' },
]
const start = snapshotOf(sketches)
const snapshot = {
  ...start,
  manualEntries: [{ id: 'entry', metricId: 'typed', updatedAt: '' }],
}
const result = { sourceMetricId: 'c3', membershipIds: ['c3-result-0'], manualEntryIds: [] }
/**
 * The entry is named twice on purpose: a repeated id must neither fail the look-up nor change the
 * targets.
 */
const entry = { sourceMetricId: 'typed', membershipIds: [], manualEntryIds: ['entry', 'entry'] }

// From c3, the series in IU/L is still a target because it has the same indicator key, while
// in-units has no such tie and drops out. Urine is another specimen, and results may not go into
// the typed-in series.
test.each([
  ['results of laboratories', result, ['other', 'c3-in-units', 'also-c3']],
  ['typed-in values', entry, ['other', 'urine-c3', 'c3', 'also-c3']],
  ['nothing', { ...entry, manualEntryIds: [] }, []],
])('where %s could go', (_, selection, targets) => {
  expect(idsOf(filterCompatibleReassignTargets(snapshot, selection))).toEqual(targets)
})

test('records that have moved meanwhile go nowhere', () => {
  // Overrides one part of a valid selection, so that each line below breaks a single rule.
  const find = (known: object) => filterCompatibleReassignTargets(snapshot, { ...result, ...known })
  // The series exists, but the chosen result lies in c3, which the given list leaves out.
  expect(() => find({ sourceMetricIds: ['other'] })).toThrow('USER_METRIC_RECORD_STALE')
  expect(() => find({ membershipIds: ['?'] })).toThrow('USER_METRIC_MEMBERSHIP_NOT_FOUND')
  expect(() => find({ manualEntryIds: ['?'] })).toThrow('MANUAL_METRIC_ENTRY_NOT_FOUND')
})

test('a series merges into one that is known to be the same, never into typed-in values', () => {
  // The series in IU/L has the key of c3 but is no target here: a merge needs units that fit,
  // unlike a move.
  expect(idsOf(filterCompatibleMergeTargets(snapshot, 'c3'))).toEqual(['also-c3'])
  // Without a linked indicator the name has to do: 'C 3' and 'C3' count as the same.
  expect(idsOf(filterCompatibleMergeTargets(snapshot, 'typed'))).toEqual(['c3', 'also-c3'])
})

test('of series that look alike the first is offered', () => {
  const [c3] = snapshot.metrics as [UserMetric]
  // One series left of two means that the second was taken for a copy of the first.
  const like = (known: Partial<UserMetric>) =>
    dedupeCompatibleReassignTargets([c3, { ...c3, id: 'like', ...known }]).length === 1
  // The name does not count while the indicator key is there, the unit is compared without regard
  // to spaces and case, and an empty method is dropped.
  expect(like({ displayName: 'C3', standardUnitRaw: 'G / L', methodKeys: [''] })).toBe(true)
  expect(like({ standardUnitRaw: 'mg/L' })).toBe(false)
  expect(like({ linkedIndicatorKey: null })).toBe(false)
  expect(like({ methodKeys: ['ELISA'] })).toBe(false)
})

test.each<Partial<UserMetric>>([
  {},
  { valueKind: 'ordinal', statusScale: 'qualitative_6' },
  { valueKind: 'categorical', statusScale: 'titer' },
  { valueKind: 'text' },
])('a series is searched for as what it is: %o', (metric) => {
  const ofKind = snapshotOf([{ id: 'it', metric }])
  const item = metricAsTrendSearchItem(ofKind.metrics[0]!)
  const { targets } = resolveReportTrendOptions(item, ofKind, 'it')
  expect(targets).toMatchObject([{ rank: 'exact_name', hasCompatibleLane: true }])
})

test('the trends that records could go to are ranked', async () => {
  await openNewRecord()
  await new SQLiteUserMetricRepositoryStore().apply(
    snapshotOf(sketches.map((sketch) => ({ ...sketch, results: 1 }))),
  )
  // Typed and in-units are offered here although the filter for moving leaves them out: this list
  // uses the filter just to refuse stale records, and takes its trends from the ranking.
  const targets = await listLogicalReassignTargets(result)
  expect(targets.map(({ rank, metricId }) => [rank, metricId])).toEqual([
    ['knowledge_tag', 'c3'],
    ['only_name', 'typed'],
    ['only_name', 'also-c3'],
    ['compatible', 'other'],
    ['compatible', 'in-units'],
  ])
  // The result still lies in c3, so naming another series as its source is refused before the
  // ranking.
  const moved = listLogicalReassignTargets({ ...result, sourceMetricId: 'other' })
  await expect(moved).rejects.toThrow('USER_METRIC_RECORD_STALE')
})

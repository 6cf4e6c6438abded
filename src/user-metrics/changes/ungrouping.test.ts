import { expect, test } from 'vitest'
import { findRow, findRows } from '@/store/row-look-up'
import { revise, type UserMetricChangeSet } from '@/user-metrics/change-set'
import { linkSeries } from '@/user-metrics/changes/series-links'
import { groupUserMetricConcepts } from '@/user-metrics/changes/trend-grouping'
import {
  dissolveUserMetricGroup,
  removeUserMetricGroupMember,
} from '@/user-metrics/changes/ungrouping'
import type { UserMetricRepositorySnapshot } from '@/user-metrics/records'
import { findSeparatedMetricIds } from '@/user-metrics/separated-metrics'
import { activeGroupSeries, groupConceptIds } from '@/user-metrics/snapshot-queries'
import {
  change,
  createPicker,
  type SeriesSketch,
  snapshotOf,
  visible,
} from '@/user-metrics/snapshot.fixture'
import { resolveUserMetricGroupProjects } from '@/user-metrics/trend-projects'

type Snapshot = UserMetricRepositorySnapshot

const own = { results: 2, resultKind: 'user_concept_observation' } as const
const typed = { originKind: 'manual' } as const
const inMg = { standardUnitRaw: 'mg' }
const inG = { standardUnitRaw: 'g' }

const ofGlobulin = { group: { knowledgeProjectKey: 'globulin' } }

const sketches: SeriesSketch[] = [
  { id: 'lab-g', ...own, ...ofGlobulin, metric: inG },
  { id: 'lab-g-2', ...own, metric: inG },
  { id: 'lab-mg', ...own, ...ofGlobulin, metric: inMg },
  { id: 'typed-mg', metric: { ...typed, ...inMg } },
  { id: 'typed-g', metric: { ...typed, ...inG } },
  { id: 'typed-too', metric: { ...typed, ...inMg, conceptId: 'typed-g' } },
  { id: 'worded', ...own, metric: { valueKind: 'ordinal' } },
  { id: 'worded-too', ...own, metric: { valueKind: 'ordinal', conceptId: 'lab-g-2' } },
]

const write = (snapshot: Snapshot, changes: UserMetricChangeSet) =>
  change(snapshot, () => ({ result: null, changes })).snapshot

/** Typed-in values of one concept that are drawn on one lane. */
function startOf(snapshot: Snapshot) {
  const [lane, metric] = findRows(snapshot.metrics, 'conceptId', 'typed-g')
  const groupSeriesLinks = [linkSeries(snapshot, metric!, lane!, 'typed-g', '')]
  return write(snapshot, { groupSeriesLinks })
}

const trendOf = (snapshot: Snapshot, metricId: string) => {
  const metric = findRow(snapshot.metrics, 'id', metricId)!
  return findRow(snapshot.groupMembers, 'conceptId', metric.conceptId)!.groupId
}

const join = (snapshot: Snapshot, incomingGroupId: string, primaryGroupId: string) =>
  change(
    snapshot,
    groupUserMetricConcepts({ incomingGroupId, primaryGroupId, displayName: 'joined' }),
  ).snapshot

const dissolve = (snapshot: Snapshot, groupId: string) =>
  change(snapshot, dissolveUserMetricGroup(groupId)).snapshot

function expectWhole(snapshot: Snapshot, before: Snapshot) {
  expect(snapshot.memberships).toEqual(before.memberships)
  expect(snapshot.groupMembers.map(({ conceptId }) => conceptId)).toEqual(
    before.groupMembers.map(({ conceptId }) => conceptId),
  )
  for (const { id } of snapshot.metrics) {
    const links = findRows(snapshot.groupSeriesLinks, 'metricId', id)
    const { anchorMetricId: anchorId, conversionMultiplier } = links[0]!
    const units = [id, anchorId].map((one) => findRow(snapshot.metrics, 'id', one)!.standardUnitRaw)
    expect(conversionMultiplier).toBe(
      { 'mg to g': 0.001, 'g to mg': 1000 }[units.join(' to ')] ?? null,
    )
    const trendId = trendOf(snapshot, id)
    expect(links).toMatchObject([{ groupId: trendId }])
    expect(findRow(snapshot.groups, 'id', trendId)).toBeDefined()
    expect(trendOf(snapshot, anchorId)).toBe(trendId)
    expect(findRow(snapshot.groupSeriesLinks, 'metricId', anchorId)?.anchorMetricId).toBe(anchorId)
  }
}

const shownTrends = (snapshot: Snapshot) =>
  snapshot.groups.filter(({ id }) => activeGroupSeries(snapshot, id).length > 0)

/** Everything that the person can do with the trends. */
const possibleChanges = (snapshot: Snapshot) =>
  shownTrends(snapshot).flatMap((trend) => {
    const { id: groupId, primaryConceptId } = trend
    const others = shownTrends(snapshot).filter((one) => one !== trend)
    const joined = groupConceptIds(snapshot, groupId).filter((id) => id !== primaryConceptId)
    const named = revise(trend, { displayName: `${trend.displayName}!` }, '')
    return [
      () => write(snapshot, { groups: [named] }),
      ...others.map(
        ({ id }) =>
          () =>
            join(snapshot, id, groupId),
      ),
      ...joined.flatMap((conceptId) => [
        () => change(snapshot, removeUserMetricGroupMember({ groupId, conceptId })).snapshot,
        () => dissolve(snapshot, groupId),
      ]),
    ]
  })

test.each([1, 2, 3, 4, 5, 6, 7, 8])(
  'whatever is joined and parted, nothing is lost (%i)',
  (seed) => {
    const pick = createPicker(seed)
    const start = startOf(snapshotOf(sketches))
    let snapshot = start
    for (let step = 0; step < 30; step += 1) {
      snapshot = pick(possibleChanges(snapshot))()
      expectWhole(snapshot, start)

      const lone = shownTrends(snapshot).filter(
        ({ id }) => groupConceptIds(snapshot, id).length === 1,
      )
      for (const { id } of lone) {
        const others = shownTrends(snapshot).filter((trend) => trend.id !== id)
        const joined = join(snapshot, pick(others).id, id)
        // Only then can the person take it apart.
        expect(resolveUserMetricGroupProjects(joined, id).length).toBeGreaterThan(1)
        expect(visible(dissolve(joined, id))).toEqual(visible(snapshot))
      }
    }
  },
)

/** Where each series is, and on whose lane. */
const places = ({ groupSeriesLinks }: Snapshot) =>
  Object.fromEntries(
    groupSeriesLinks.map(({ metricId, groupId, anchorMetricId }) => [
      metricId,
      `${groupId}/${anchorMetricId}`,
    ]),
  )

test('what was changed since the joining keeps the change', () => {
  const start = snapshotOf([
    { id: 'to', ...own },
    { id: 'in', ...own },
    { id: 'with', groupId: 'in', anchorId: 'in', ...own },
    { id: 'before', groupId: 'to', anchorId: 'to', ...own },
    { id: 'typed', anchorId: 'to', metric: { ...typed, conceptId: 'to' } },
  ])
  const joined = join(start, 'in', 'to')
  expect(places(joined)).toMatchObject({ in: 'to/to', with: 'to/to' })
  const [group, ...members] = [joined.groups[0]!, ...joined.groupMembers]
  const link = joined.groupSeriesLinks.find(({ metricId }) => metricId === 'typed')!
  const changed = write(joined, {
    groups: [revise(group, { displayName: 'renamed' }, '')],
    groupMembers: members
      .filter(({ conceptId }) => conceptId === 'with')
      .map((row) => revise(row, {}, '')),
    groupSeriesLinks: [revise(link, { anchorMetricId: 'typed' }, '')],
  })
  const parted = dissolve(changed, 'to')
  expect(parted.groups[0]).toMatchObject({ displayName: 'renamed' })
  expect(places(parted)).toEqual({
    to: 'to/to',
    typed: 'to/typed',
    in: 'in/in',
    with: 'with/with',
    before: 'before/before',
  })
  expect(parted.operations.map(({ type, status }) => [type, status])).toEqual([
    ['group', 'undone'],
    ['ungroup', 'applied'],
  ])
  // Whatever left the trend is not joined to it again by itself.
  expect([...findSeparatedMetricIds(parted.operations)].filter(Boolean).sort()).toEqual([
    'before',
    'in',
    'with',
  ])
})

test('a trend that no joining is known of falls into its concepts', () => {
  const joined = snapshotOf([
    { id: 'a', name: 'C3', group: { displayName: 'Both' } },
    { id: 'b', groupId: 'a', anchorId: 'a' },
    { id: 'c', name: 'C4', groupId: 'a', anchorId: 'b' },
  ])
  // As it is after trends were joined by what they measure.
  const parted = dissolve({ ...joined, groups: joined.groups.slice(0, 2) }, 'a')
  expect(places(parted)).toEqual({ a: 'a/a', b: 'b/b', c: 'c/c' })
  expect(parted.groups).toMatchObject([
    { id: 'a', displayName: 'C3' },
    { id: 'b' },
    { id: 'c', primaryConceptId: 'c', displayName: 'C4' },
  ])
  expect(() => dissolve(parted, 'a')).toThrow('USER_METRIC_GROUP_NOT_GROUPED')
})

test('a concept goes home to the trend that was made for it, whatever its id', () => {
  const start = snapshotOf([{ id: 'a' }, { id: 'b', groupId: 'a', group: { id: 'made for b' } }])
  const removed = change(start, removeUserMetricGroupMember({ groupId: 'a', conceptId: 'b' }))
  for (const parted of [removed.snapshot, dissolve(start, 'a')]) {
    expect(places(parted)).toEqual({ a: 'a/a', b: 'made for b/b' })
    expect(parted.groups).toHaveLength(2)
  }
})

test('what is about the same leaves a trend together', () => {
  const ofC3 = { linkedIndicatorId: 'c3' }
  const start = snapshotOf([
    { id: 'a', anchorId: 'b' },
    { id: 'b', groupId: 'a', metric: ofC3 },
    { id: 'c', groupId: 'a', metric: ofC3 },
    { id: 'd', groupId: 'a' },
  ])
  const remove = (conceptId: string) =>
    change(start, removeUserMetricGroupMember({ groupId: 'a', conceptId })).snapshot
  expect(places(remove('c'))).toEqual({ a: 'a/a', b: 'b/b', c: 'c/c', d: 'a/d' })
  expect(() => remove('a')).toThrow('USER_METRIC_GROUP_PRIMARY_CANNOT_REMOVE')
  expect(() => remove('unknown')).toThrow('USER_METRIC_GROUP_MEMBER_NOT_FOUND')
})

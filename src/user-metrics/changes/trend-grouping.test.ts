/*
 * Joins trends built from short sketches and checks where concepts, lanes and stars end up. A
 * helper runs the plan with default names, and another reduces the joined trend to rows of series,
 * lane and multiplier. The tests go from a plain join to lanes that are taken over, trends
 * addressed by a shared id, and requests that are refused.
 */
import { expect, test } from 'vitest'
import { coreDomainGroupId } from '@/indicators/stable-trend-keys'
import { groupUserMetricConcepts } from '@/user-metrics/changes/trend-grouping'
import { change, type SeriesSketch, snapshotOf } from '@/user-metrics/snapshot.fixture'

/**
 * Without this result kind, a trend with results is protected, as the core case in the table of
 * errors shows.
 */
const own = { results: 1, resultKind: 'user_concept_observation' } as const
const inGrams = { standardUnitRaw: 'g' }
const typedInMg = { originKind: 'manual', standardUnitRaw: 'mg' } as const

/**
 * The padded default name lets the first test see that it is trimmed.
 */
const join = (sketches: readonly SeriesSketch[], incomingGroupId = 'in', displayName = ' Both ') =>
  change(
    snapshotOf(sketches),
    groupUserMetricConcepts({ incomingGroupId, primaryGroupId: 'to', displayName }),
  )

/** Each series of the joined trend with the lane that it is drawn on. */
const lanesOf = ({ snapshot }: ReturnType<typeof join>) =>
  snapshot.groupSeriesLinks
    .filter(({ groupId }) => groupId === 'to')
    .map((link) => [link.metricId, link.anchorMetricId, link.conversionMultiplier])

test('a trend joins another under a new name, and its series go on the lanes that they fit', () => {
  const joined = join([
    { id: 'to', ...own, metric: inGrams },
    { id: 'in', ...own, metric: { standardUnitRaw: 'mg' } },
    { id: 'words', groupId: 'in', metric: { valueKind: 'ordinal' } },
  ])
  const { groups, groupMembers, operations } = joined.snapshot
  // Only the trend that stays is revised. The row of the incoming one remains at revision 1,
  // although its concepts have moved away.
  expect(groups).toMatchObject([
    { id: 'to', displayName: 'Both', normalizedName: 'both', revision: 2 },
    { id: 'in', displayName: 'in', revision: 1 },
    { id: 'words' },
  ])
  expect(groupMembers.map(({ groupId }) => groupId)).toEqual(['to', 'to', 'to'])
  // The mg series is drawn on the g lane, where 1 mg is 0.001 g. The ordinal one cannot be drawn
  // on it and keeps a lane of its own.
  expect(lanesOf(joined)).toEqual([
    ['to', 'to', null],
    ['in', 'to', 0.001],
    ['words', 'words', null],
  ])
  expect(operations).toEqual([joined.result.operation])
  expect(operations[0]!.payload).toMatchObject({
    sourceConceptId: 'in',
    targetConceptId: 'to',
    movedMetricIds: ['in', 'words'],
    unitConversions: [{ sourceMetricId: 'in', targetMetricId: 'to', multiplier: 0.001 }],
  })
})

test('a laboratory’s series takes over the lane of typed-in values, with all that is drawn on it', () => {
  // Three series start on the typed-in lane, one of them in a unit that does not convert to grams.
  const joined = join([
    { id: 'to', metric: typedInMg },
    { id: 'on it', groupId: 'to', anchorId: 'to', metric: typedInMg },
    { id: 'misfit', groupId: 'to', anchorId: 'to', metric: { standardUnitRaw: 'IU/L' } },
    { id: 'in', ...own, metric: inGrams },
    { id: 'typed', groupId: 'in', metric: typedInMg },
  ])
  // All that were on the old lane are tried on the laboratory's. The misfit cannot follow and
  // becomes its own lane, so that it does not stay on one that has been given up.
  expect(lanesOf(joined)).toEqual([
    ['to', 'in', 0.001],
    ['on it', 'in', 0.001],
    ['misfit', 'misfit', null],
    ['in', 'in', null],
    ['typed', 'in', 0.001],
  ])
})

test('a series whose lane another phone has put elsewhere is a lane itself', () => {
  // The anchor lies in a different trend. The series is therefore treated as its own lane, and the
  // laboratory's series can still take that over.
  const joined = join([
    { id: 'to', anchorId: 'elsewhere', metric: typedInMg },
    { id: 'elsewhere' },
    { id: 'in', ...own, metric: inGrams },
  ])
  expect(lanesOf(joined)).toEqual([
    ['to', 'in', 0.001],
    ['in', 'in', null],
  ])
})

test('trends that are shown as one join as one', () => {
  const unlisted = { linkedIndicatorKey: 'unlisted' }
  const alike = ['a', 'b', 'c'].map((id) => ({ id, ...own, metric: unlisted }))
  // No stored trend has this id. It is derived from the indicator key that the three trends share,
  // and it stands for all of them.
  const primaryGroupId = coreDomainGroupId('project:unlisted')
  const request = { primaryGroupId, incomingGroupId: 'in', displayName: 'All' }
  const { snapshot, result } = change(
    snapshotOf([{ id: 'in', ...own }, ...alike]),
    groupUserMetricConcepts(request),
  )
  // The first of the three stays, and the concepts of the other two move to it along with the
  // incoming one.
  expect(result.targetConceptId).toBe('a')
  expect(snapshot.groupMembers.map(({ groupId }) => groupId)).toEqual(['a', 'a', 'a', 'a'])
})

// The second case names a series that is already in the staying trend. The core case has an empty
// name as well, which shows that protection is checked before the name.
test.each([
  ['USER_METRIC_GROUP_SAME_TARGET', 'to', 'Both'],
  ['USER_METRIC_GROUP_SAME_TARGET', 'with', 'Both'],
  ['USER_METRIC_CORE_GROUP_PROTECTED', 'core', ''],
  ['USER_METRIC_NAME_REQUIRED', 'in', ' '],
])('%s: %s cannot join as "%s"', (code, incomingId, name) => {
  const sketches = [{ id: 'to' }, { id: 'with', groupId: 'to' }, { id: 'in' }]
  expect(() => join([...sketches, { id: 'core', results: 1 }], incomingId, name)).toThrow(code)
})

test('stars of either trend go to the joined one, when they are known', () => {
  const request = { primaryGroupId: 'to', incomingGroupId: 'in', displayName: 'Both' }
  // Runs the plan directly, because the star remap is read from its changes and not from a
  // resulting snapshot.
  const plan = (favoriteSnapshot?: []) =>
    groupUserMetricConcepts({ ...request, favoriteSnapshot })(
      snapshotOf([{ id: 'to' }, { id: 'in' }]),
      '',
      String,
    ).changes.favoriteRemap
  // Unknown stars give no remap at all, whereas a known but empty list still gives one.
  expect(plan()).toBeUndefined()
  expect(plan([])).toMatchObject({ mainCanonicalName: 'group:to' })
  // Compared as sets because the requested ids are also the ids of the trends here, so each name
  // occurs twice in the list.
  expect(new Set(plan([])?.oldCanonicalNames)).toEqual(new Set(['group:to', 'group:in']))
})

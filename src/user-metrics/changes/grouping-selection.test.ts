import { expect, test } from 'vitest'
import { coreDomainGroupId } from '@/indicators/stable-trend-keys'
import {
  conceptGroupingOption,
  resolveGroupingOption,
  resolveGroupingSelection,
} from '@/user-metrics/changes/grouping-selection'
import type { UserMetricSource } from '@/user-metrics/records'
import { countUserMetricRecords } from '@/user-metrics/snapshot-queries'
import { type SeriesSketch, snapshotOf } from '@/user-metrics/snapshot.fixture'

const merged = (mergedIntoId: string) => ({ state: 'merged', mergedIntoId }) as const

const snapshot = snapshotOf([
  { id: 'trend' },
  { id: 'joined', groupId: 'trend' },
  { id: 'archived', metric: { state: 'archived' } },
  { id: 'absorbed', metric: merged('joined') },
  { id: 'round', metric: merged('about') },
  { id: 'about', metric: merged('round') },
])
const find = (id: string) =>
  resolveGroupingSelection({ ...snapshot, groups: snapshot.groups.slice(0, 3) }, id).concept.id

test.each([
  ['its own id', 'trend'],
  ['a trend that was joined to it', 'joined'],
  ['a series that was merged', 'absorbed'],
])('a trend is found by %s', (_, id) => {
  expect(find(id)).toBe('trend')
})

test.each([
  ['an unknown id', 'unknown', 'USER_METRIC_GROUP_NOT_FOUND'],
  ['series merged into each other', 'round', 'USER_METRIC_GROUP_NOT_FOUND'],
  ['a trend without series', 'archived', 'USER_METRIC_CONCEPT_EMPTY'],
])('nothing is found by %s', (_, id, code) => {
  expect(() => find(id)).toThrow(code)
})

const ofC3 = { linkedIndicatorKey: 'c3' }
const shownAs = coreDomainGroupId('project:c3')
const alike: SeriesSketch[] = [
  { id: 'few', results: 1, metric: ofC3 },
  { id: 'most', name: 'C3', results: 3, printedName: '补体', metric: ofC3 },
  { id: 'other', results: 5 },
]
const ofIron = { conceptId: 'concept-iron' }
const movedToIron: SeriesSketch[] = [
  { id: 'concept-iron', metric: { state: 'archived' } },
  { id: 'iron', results: 2, metric: ofIron },
  { id: 'moved', results: 1, metric: { ...ofIron, ...ofC3 } },
]

test('trends that are shown as one are joined as one, led by the largest', () => {
  const snapshot = snapshotOf([...alike, ...movedToIron])
  expect(resolveGroupingOption(snapshot, shownAs)).toMatchObject({
    groupId: shownAs,
    groupIds: ['most', 'few'],
    primaryConceptId: 'most',
    memberConceptIds: ['few', 'most'],
    concept: { id: shownAs, displayName: 'C3', normalizedName: 'c3' },
    recordCount: 4,
    aliases: ['few', 'c3', '补体'],
  })

  const source: UserMetricSource = {
    id: 'source',
    metricId: 'few',
    sourceKind: 'core_indicator',
    sourceId: 'c3',
    contextKey: '',
    createdAt: '',
    updatedAt: '',
  }
  const { primaryGroup } = resolveGroupingSelection({ ...snapshot, sources: [source] }, shownAs)
  expect(primaryGroup.id).toBe('few')
})

test('they are no longer one when one of them was joined elsewhere', () => {
  const snapshot = snapshotOf([...alike, { id: 'third', groupId: 'few' }])
  expect(() => resolveGroupingSelection(snapshot, shownAs)).toThrow('USER_METRIC_GROUP_NOT_FOUND')
})

test('an option tells under which other names results were printed', () => {
  const snapshot = snapshotOf([
    { id: 'a', name: 'C3', results: 2, printedName: '补体 C3 ' },
    { id: 'b', groupId: 'a', results: 1, printedName: 'ｃ3' },
    { id: 'empty', metric: { state: 'archived' } },
  ])
  const counts = countUserMetricRecords(snapshot)
  const [trend, , empty] = snapshot.groups
  expect(conceptGroupingOption(snapshot, trend!, counts)).toMatchObject({
    groupId: 'a',
    groupIds: ['a'],
    memberConceptIds: ['a', 'b'],
    recordCount: 3,
    aliases: ['补体 C3'],
  })
  expect(conceptGroupingOption(snapshot, empty!, counts)).toBeNull()
})

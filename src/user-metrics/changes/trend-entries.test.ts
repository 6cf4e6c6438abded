/*
 * Adds typed-in values to a small snapshot and checks which series they land in. The first table
 * covers values that fit an existing series, the second those that need a new one, and the last
 * test a titer that is refused. Cases differ from one base input only in the fields they name.
 */
import { expect, test } from 'vitest'
import { findRow } from '@/store/row-look-up'
import {
  addManualMetricEntryToProject,
  type ManualTrendEntryInput,
} from '@/user-metrics/changes/trend-entries'
import type { UserMetricRepositorySnapshot } from '@/user-metrics/records'
import { change, type SeriesSketch, snapshotOf } from '@/user-metrics/snapshot.fixture'

/**
 * The unit is spelled differently from the series' mg/dL on purpose: it has to match regardless of
 * case.
 */
const typedIn: ManualTrendEntryInput = {
  preferredMetricId: 'protein',
  candidateMetricIds: [],
  valueKind: 'numeric',
  statusScale: null,
  observedDate: '2026-01-02',
  resultRaw: '3',
  normalizedValue: 3,
  normalizedUnit: 'mg/dl',
  referenceLow: null,
  referenceHigh: null,
  sourceKind: 'manual_self',
  hospitalName: null,
  doctorName: null,
  departmentName: null,
  note: null,
}
const words = { valueKind: 'ordinal', statusScale: 'qualitative_6', normalizedValue: null } as const
const titer = { valueKind: 'categorical', statusScale: 'titer', normalizedValue: null } as const

/**
 * The order matters. The first series has the same unit as the preferred one and comes before it,
 * so picking simply the first fit would fail the first case.
 */
const sketches: SeriesSketch[] = [
  { id: 'of-another-laboratory', groupId: 'protein', metric: { standardUnitRaw: 'mg/dL' } },
  { id: 'protein', metric: { standardUnitRaw: 'mg/dL', linkedIndicatorId: 'up' } },
  { id: 'daily', groupId: 'protein', metric: { standardUnitRaw: 'mg' } },
  { id: 'elsewhere', metric: { standardUnitRaw: 'U/L' } },
]
const start = snapshotOf(sketches)

const add = (
  known: Partial<ManualTrendEntryInput>,
  snapshot: UserMetricRepositorySnapshot = start,
) => change(snapshot, addManualMetricEntryToProject({ ...typedIn, ...known }))

test.each<[string, Partial<ManualTrendEntryInput>, string]>([
  ['the series that is looked at', {}, 'protein'],
  ['another one of the trend', { normalizedUnit: ' MG ' }, 'daily'],
  [
    'one that is shown with it',
    { normalizedUnit: 'u/l', candidateMetricIds: ['elsewhere'] },
    'elsewhere',
  ],
])('a value goes to %s', (_, known, metricId) => {
  const { result, snapshot } = add(known)
  const { standardUnitRaw } = findRow(start.metrics, 'id', metricId)!
  // The entry is stored with the series' spelling of the unit, so mg/dl becomes mg/dL.
  expect(result).toMatchObject({ metricId, normalizedUnit: standardUnitRaw })
  expect(snapshot.metrics).toEqual(start.metrics)
})

// The last column is what the link must show beyond the defaults. For g, the mg/dL lanes do not
// convert but the mg lane does, at 1000 mg to 1 g, so the new series is drawn there and not on its
// own lane.
test.each<[string, Partial<ManualTrendEntryInput>, object]>([
  [
    'in a unit that converts',
    { normalizedUnit: 'g' },
    { anchorMetricId: 'daily', conversionMultiplier: 1000 },
  ],
  ['in another unit', { normalizedUnit: 'mmol/L' }, { conversionMultiplier: null }],
  ['without a unit', { normalizedUnit: ' ' }, {}],
  ['in words', { ...words, resultRaw: '阴性' }, {}],
  ['as a titer', { ...titer, resultRaw: '≥1∶80' }, {}],
])('a value %s gets a series of its own, and so does the next one', (_, known, lane) => {
  const { result, snapshot } = add(known)
  const { metricId } = result
  // The new series joins the concept of the trend and takes over the indicator linked to the
  // series shown.
  expect(snapshot.metrics.at(-1)).toMatchObject({
    id: metricId,
    conceptId: 'protein',
    originKind: 'manual',
    linkedIndicatorId: 'up',
  })
  expect(findRow(snapshot.groupSeriesLinks, 'metricId', metricId)).toMatchObject({
    groupId: 'protein',
    anchorMetricId: metricId,
    ...lane,
  })
  // Running the same input on the resulting snapshot must find the series just made, not create a
  // second.
  expect(add(known, snapshot).result.metricId).toBe(metricId)
})

test('a titer has two numbers', () => {
  expect(() => add({ ...titer, resultRaw: '1/2' })).toThrow('MANUAL_METRIC_TITER_INVALID')
})

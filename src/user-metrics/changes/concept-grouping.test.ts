import { expect, test } from 'vitest'
import { planGroupingFromSnapshot } from '@/user-metrics/changes/concept-grouping'
import type { UserMetric } from '@/user-metrics/records'
import { type SeriesSketch, snapshotOf } from '@/user-metrics/snapshot.fixture'

const typed = { originKind: 'manual' } as const
const inGrams = { standardUnitRaw: 'g' }

/** Series of one trend, each drawn on its own lane. */
const trend = (conceptId: string, ...series: Partial<UserMetric>[]): SeriesSketch[] =>
  series.map((metric, n) => ({
    id: n === 0 ? conceptId : `${conceptId}-${n}`,
    metric: { ...inGrams, conceptId, ...metric },
  }))

const plan = (...trends: SeriesSketch[][]) =>
  planGroupingFromSnapshot(snapshotOf(trends.flat()), 'in', 'to')

const pair = (absorbedMetricId: string, survivorMetricId: string) => ({
  absorbedMetricId,
  survivorMetricId,
})
const apart = (reason: string, ...metricIds: string[]) =>
  metricIds.map((metricId) => ({ metricId, reason }))

test.each([
  ['one on the other', [{}], [{}], [pair('in', 'to')], []],
  ['in another unit', [{ standardUnitRaw: 'mg' }], [{}], [pair('in', 'to')], []],
  ['typed in, on the laboratory’s', [typed], [{}], [pair('in', 'to')], []],
  ['the laboratory’s, never on typed-in ones', [{}], [typed], [pair('to', 'in')], []],
  ['two that would take one over', [{}, {}], [typed], [], apart('AMBIGUOUS_PAIR', 'in', 'in-1')],
  ['one that fits two', [{}], [{}, {}], [], apart('AMBIGUOUS_PAIR', 'in')],
  ['words', [{ valueKind: 'ordinal' }], [{}], [], apart('VALUE_KIND_CONFLICT', 'in')],
  ['other units', [{ standardUnitRaw: 'IU/L' }], [{}], [], apart('UNIT_NOT_CONVERTIBLE', 'in')],
] as const)('joining %s', (_, incoming, primary, mergePairs, separateSeries) => {
  const planned = plan(trend('in', ...incoming), trend('to', ...primary))
  expect(planned).toMatchObject({ mergePairs, separateSeries, blockedCode: null })
})

test.each([
  [
    'shared_indicator',
    { linkedIndicatorId: 'c3' },
    { linkedIndicatorId: 'C3 ', displayName: 'in' },
  ],
  ['shared_alias', {}, { displayName: 'IN' }],
  ['manual_confirmation', { linkedIndicatorId: 'c3' }, { linkedIndicatorId: 'c4' }],
])('evidence: %s', (identityEvidence, incoming, primary) => {
  expect(plan(trend('in', incoming), trend('to', primary))).toMatchObject({ identityEvidence })
})

test('trends of built-in indicators are planned, but not to be joined', () => {
  const planned = plan(trend('in', {}), [{ id: 'to', results: 1, metric: inGrams }])
  expect(planned).toMatchObject({
    blockedCode: 'USER_METRIC_CORE_GROUP_PROTECTED',
    mergePairs: [pair('in', 'to')],
  })
})

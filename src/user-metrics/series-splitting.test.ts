import { expect, test } from 'vitest'
import { findSeparatedMetricIds } from '@/user-metrics/separated-metrics'
import { splitUserMetricSeries } from '@/user-metrics/series-splitting'
import { change, snapshotOf } from '@/user-metrics/snapshot.fixture'

const record = snapshotOf([
  { id: 'blood', results: 1 },
  { id: 'urine', results: 1, metric: { conceptId: 'blood' } },
  { id: 'merged', metric: { conceptId: 'alone', state: 'merged', mergedIntoId: 'alone' } },
  { id: 'alone' },
])

test('a series of several gets a concept of its own, and stays apart', () => {
  const request = { conceptId: 'blood', metricId: 'urine' }
  const { snapshot, result } = change(record, splitUserMetricSeries(request))
  expect(result.concept).toMatchObject({ displayName: 'urine', revision: 1 })
  expect(snapshot.concepts).toEqual([...record.concepts, result.concept])
  expect(snapshot.metrics[1]).toMatchObject({ conceptId: result.concept.id, revision: 2 })
  expect(findSeparatedMetricIds(snapshot.operations)).toContain('urine')

  const named = change(record, splitUserMetricSeries({ ...request, displayName: ' Urine ' }))
  expect(named.result.concept).toMatchObject({ displayName: 'Urine', normalizedName: 'urine' })
})

test.each([
  ['USER_METRIC_CONCEPT_NOT_FOUND', 'gone', 'urine'],
  ['USER_METRIC_CONCEPT_MISMATCH', 'alone', 'urine'],
  ['USER_METRIC_SPLIT_LAST_SERIES', 'alone', 'alone'],
])('%s', (code, conceptId, metricId) => {
  const plan = splitUserMetricSeries({ conceptId, metricId })
  expect(() => change(record, plan)).toThrow(code)
})

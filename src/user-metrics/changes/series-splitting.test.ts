/*
 * Splits one series off a concept that has two and checks the new concept, the links of both
 * series and the journal. A second run gives a name for the new trend. The table then covers
 * requests that must fail, all against the same starting snapshot.
 */
import { expect, test } from 'vitest'
import { idsOf } from '@/store/row-look-up'
import { splitUserMetricSeries } from '@/user-metrics/changes/series-splitting'
import { findSeparatedMetricIds } from '@/user-metrics/separated-metrics'
import { activeGroupSeries } from '@/user-metrics/snapshot-queries'
import { change, snapshotOf } from '@/user-metrics/snapshot.fixture'

/**
 * The first series is drawn on the lane of the one that will leave, so its link has to change as
 * well. The third shares a concept with the fourth but is merged, which leaves that concept a
 * single active series.
 */
const record = snapshotOf([
  { id: 'blood', results: 1, anchorId: 'urine' },
  { id: 'urine', results: 1, metric: { conceptId: 'blood' } },
  { id: 'merged', metric: { conceptId: 'alone', state: 'merged', mergedIntoId: 'alone' } },
  { id: 'alone' },
])

test('a series of several gets a trend of its own, and stays apart', () => {
  const request = { conceptId: 'blood', metricId: 'urine' }
  const { snapshot, result } = change(record, splitUserMetricSeries(request))
  const { id } = result.concept
  expect(result.concept).toMatchObject({ displayName: 'urine', revision: 1 })
  expect(snapshot.concepts).toEqual([...record.concepts, result.concept])
  expect(snapshot.metrics[1]).toMatchObject({ conceptId: id, revision: 2 })
  expect(idsOf(activeGroupSeries(snapshot, id))).toEqual(['urine'])
  // Each is drawn in its own trend, so that this is where further values go.
  expect(snapshot.groupSeriesLinks.slice(0, 2)).toMatchObject([
    { groupId: 'blood', metricId: 'blood', anchorMetricId: 'blood' },
    { groupId: id, metricId: 'urine', anchorMetricId: 'urine' },
  ])
  // The separation is read from the journalled operations, not from the series.
  expect(findSeparatedMetricIds(snapshot.operations)).toContain('urine')

  // The given name is trimmed and goes to the concept alone; the series keeps its own.
  const named = change(record, splitUserMetricSeries({ ...request, displayName: ' Urine ' }))
  expect(named.result.concept).toMatchObject({ displayName: 'Urine', normalizedName: 'urine' })
  expect(named.snapshot.metrics[1]).toMatchObject({ displayName: 'urine' })
})

test.each([
  ['USER_METRIC_CONCEPT_NOT_FOUND', 'gone', 'urine'],
  ['USER_METRIC_CONCEPT_MISMATCH', 'alone', 'urine'],
  ['USER_METRIC_SPLIT_LAST_SERIES', 'alone', 'alone'],
])('%s', (code, conceptId, metricId) => {
  const plan = splitUserMetricSeries({ conceptId, metricId })
  expect(() => change(record, plan)).toThrow(code)
})

/*
 * Checks the order, the counts and the recommendations of the trend lists against a small stored
 * record. Before each test a new record is opened and filled with five sketched series, one of
 * them archived.
 */
import { beforeEach, expect, test } from 'vitest'
import {
  listUserMetricConceptGroupingCandidates,
  listUserMetricConceptGroupingOptions,
} from '@/user-metrics/metric-listings'
import { openNewRecord } from '@/user-metrics/open-record.fixture'
import { SQLiteUserMetricRepositoryStore } from '@/user-metrics/repository-store'
import { snapshotOf } from '@/user-metrics/snapshot.fixture'

/**
 * The link that c3 and private-c3 share. Albumin lacks it and is not recommended.
 */
const ofC3 = { linkedIndicatorId: 'c3' }

beforeEach(async () => {
  await openNewRecord()
  await new SQLiteUserMetricRepositoryStore().apply(
    snapshotOf([
      { id: 'glucose', name: '血糖', results: 2 },
      { id: 'c3', name: '补体C3', metric: ofC3 },
      { id: 'private-c3', name: '血清C3', metric: ofC3 },
      { id: 'albumin', name: '白蛋白' },
      { id: 'deleted', metric: { state: 'archived' } },
    ]),
  )
})

test('trends are listed by their Chinese names', async () => {
  // The order follows the pinyin: bai, bu, xueqing, xuetang. The archived series does not appear.
  const options = await listUserMetricConceptGroupingOptions()
  expect(options.map(({ groupId, recordCount }) => [groupId, recordCount])).toEqual([
    ['albumin', 0],
    ['c3', 0],
    ['private-c3', 0],
    ['glucose', 2],
  ])
})

test('a trend can be joined with any other one, first with those that are about the same', async () => {
  const candidates = await listUserMetricConceptGroupingCandidates('c3')
  // Recommended trends come first, and names decide among the rest. The chosen trend itself is
  // left out, and a blocked one stays listed with its code.
  expect(candidates).toMatchObject([
    { groupId: 'private-c3', recommended: true, plan: { sourceConceptId: 'private-c3' } },
    { groupId: 'albumin', recommended: false, plan: { targetConceptId: 'c3' } },
    { groupId: 'glucose', plan: { blockedCode: 'USER_METRIC_CORE_GROUP_PROTECTED' } },
  ])
  const ofNothing = listUserMetricConceptGroupingCandidates('none')
  await expect(ofNothing).rejects.toThrow('USER_METRIC_GROUP_NOT_FOUND')
})

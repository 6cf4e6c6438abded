import { expect, test } from 'vitest'
import { trendsApi } from '@/trends/trends-api'
import { openNewRecord } from '@/user-metrics/open-record.fixture'
import { createUserMetric } from '@/user-metrics/repository'

const typedIn = {
  observedDate: '2026-01-02',
  resultRaw: '0',
  normalizedValue: 0,
  normalizedUnit: 'kg',
  referenceLow: null,
  referenceHigh: null,
  sourceKind: 'manual_self',
  hospitalName: null,
  doctorName: null,
  departmentName: null,
  note: null,
} as const

test('a value that the person types in is on its trend, and gone with its deletion', async () => {
  const db = await openNewRecord()
  await db.exec(`
    INSERT INTO user_metrics (id, concept_id, display_name, normalized_name, value_kind, origin_kind,
        standard_unit_raw, created_at, updated_at)
      VALUES ('weight', 'weight', '体重', '体重', 'numeric', 'manual', 'kg', '', '')`)
  const target = { metricId: 'weight', inputKind: 'numeric' } as const
  const { data: entry } = await trendsApi.addManualPoint({ ...typedIn, ...target })

  const { data: list } = await trendsApi.listUniversal()
  expect(list).toMatchObject([{ canonicalName: 'group:weight', count: 1, latestValue: 0 }])
  const { data: trend } = await trendsApi.getUniversalTrend('group:weight')
  const point = { id: entry.id, reportId: '', normalizedValue: 0, editableMetricId: 'weight' }
  expect(trend).toMatchObject({
    displayName: '体重',
    points: [point],
    series: [{ metricId: 'weight', points: [point] }],
    tracks: [{ points: [point], methodSegments: [{ methodRaw: null, points: [point] }] }],
  })

  await trendsApi.deleteManualPoint(entry.id)
  expect((await trendsApi.getUniversalTrend('group:weight')).data.points).toEqual([])
})

test('a value in another unit is drawn on the trend that the person looks at', async () => {
  await openNewRecord()
  const facts = { valueKind: 'numeric', referenceLow: null, referenceHigh: null } as const
  const weight = { ...facts, displayName: '体重', standardUnitRaw: 'kg' }
  const { id: preferredMetricId } = await createUserMetric(weight)
  await trendsApi.addManualProjectPoint({
    ...typedIn,
    preferredMetricId,
    candidateMetricIds: [],
    valueKind: 'numeric',
    statusScale: null,
    resultRaw: '52500',
    normalizedValue: 52_500,
    normalizedUnit: 'g',
  })
  const { data: trends } = await trendsApi.listUniversal()
  expect(trends).toMatchObject([{ displayName: '体重', latestValue: 52.5, latestUnit: 'kg' }])
})

test('a trend that is not there fails with "not_found"', async () => {
  await openNewRecord()
  await expect(trendsApi.getTrends('indicator')).rejects.toThrow('not_found')
  await expect(trendsApi.getUniversalTrend('group:none')).rejects.toThrow('not_found')
})

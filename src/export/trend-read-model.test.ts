import { expect, test } from 'vitest'
import { makeExportPoint } from '@/export/export.fixture'
import {
  buildExportTrendReadModel,
  exportTrendEventId,
  exportTrendGroupDateBuckets,
} from '@/export/trend-read-model'
import type { AllTrendDetail, TrendPoint, TrendSeries } from '@/trends/trend-records'
import { seriesWith } from '@/trends/trend-series.fixture'

const seriesOf = (points: TrendPoint[], known = {}) => seriesWith({ points, ...known })
const trend = (displayName: string, ...series: TrendSeries[]) =>
  ({ id: `group:${displayName}`, displayName, series }) as unknown as AllTrendDetail

/** Midnight of the chosen day, as a typed-in value carries it. */
const typedIn = (day: string) =>
  makeExportPoint({
    observedAt: new Date(`${day}T00:00:00`).toISOString(),
    sourceKind: 'manual_self',
    reportId: null,
    manualEntryId: 'm1',
  })

test('trends are cut to the chosen time, and the person’s own series stand apart', () => {
  const model = buildExportTrendReadModel(
    [
      trend(
        '白细胞',
        seriesOf([
          makeExportPoint({ observedAt: '2024-02-29' }),
          makeExportPoint({ observedAt: '2024-03-01' }),
        ]),
        seriesOf([typedIn('2024-03-01')], { isCustom: true }),
      ),
      trend('旧', seriesOf([makeExportPoint({ observedAt: '2023-01-01' })])),
    ],
    '2024-03-01',
  )
  expect(model.organizedLabGroups).toMatchObject([
    { displayName: '白细胞', series: [{ count: 1 }] },
  ])
  expect(model.personalRecordGroups).toMatchObject([{ series: [{ count: 1, isCustom: true }] }])
  expect([model.organizedIndicatorCount, model.personalSeriesCount]).toEqual([1, 1])
  expect(model.events).toHaveLength(1)
})

test('all results of one report are one event, under its latest time and a hospital that one of them names', () => {
  const points = [
    makeExportPoint({ reportId: ' r1 ', hospitalName: ' ', observedAt: '2024-05-01' }),
    makeExportPoint({ reportId: 'r1', observedAt: '2024-05-02' }),
    makeExportPoint({ reportId: null, id: 'p' }),
  ]
  const { events } = buildExportTrendReadModel([trend('甲', seriesOf(points))])
  expect(events.map(({ id, observedAt }) => [id, observedAt])).toEqual([
    ['point:p', '2026-05-01'],
    ['report:r1', '2024-05-02'],
  ])
  expect(events[1]!.hospitalName).toBe('云汀市中心医院')
  expect(exportTrendEventId(typedIn('2024-05-01'))).toBe('manual:m1')
})

test('values stand under the day that the person chose, newest first', () => {
  const points = [
    makeExportPoint({ observedAt: '2024-05-01' }),
    typedIn('2024-05-02'),
    makeExportPoint({ observedAt: '2024-05-02' }),
  ]
  const buckets = exportTrendGroupDateBuckets(trend('甲', seriesOf(points)))
  expect(buckets.map((bucket) => [bucket.date, bucket.points.length])).toEqual([
    ['2024-05-02', 2],
    ['2024-05-01', 1],
  ])
})

import { describe, expect, test } from 'vitest'
import { createConversionPaths } from '@/trends/conversion-paths'
import { createResultOrigins } from '@/trends/result-origins'
import type {
  CoreObservationRow,
  ManualEntryRow,
  MetricRow,
  PrivateObservationRow,
} from '@/trends/trend-rows'
import { buildDetail, combineLinkedSeries, type SeriesValues } from '@/trends/trend-series'

const metricRow = (changes: Partial<MetricRow> = {}): MetricRow => ({
  id: 'c3',
  concept_id: 'c3',
  display_name: '补体C3',
  value_kind: 'numeric',
  standard_unit_raw: 'g/L',
  reference_low: null,
  reference_high: null,
  status_scale: null,
  origin_kind: 'lab',
  state: 'active',
  specimen_family: null,
  method_keys: '["比浊法", 3]',
  merged_into_id: null,
  linked_indicator_id: null,
  linked_indicator_key: null,
  updated_at: '2026-01-01',
  ...changes,
})

const resultRow = {
  membership_id: 'membership',
  metric_id: 'c3',
  needs_review: 1,
  observed_at: '2026-01-02',
  created_at: '2026-01-03',
  raw_value: '0.8',
  raw_unit: 'g/L',
  raw_flag: null,
  raw_reference_range: null,
  normalized_value: 0.8 as number | null,
  normalized_unit: 'g/L' as string | null,
  normalized_ref_low: null,
  normalized_ref_high: null,
  hospital_name: null,
  source_report_id: null,
  source_report_item_id: null,
}

const coreRow = (changes: Partial<CoreObservationRow> = {}): CoreObservationRow => ({
  ...resultRow,
  id: 'core',
  indicator_name_zh: '补体C3',
  value_kind: 'numeric',
  ...changes,
})

const privateRow = (changes: Partial<PrivateObservationRow> = {}): PrivateObservationRow => ({
  ...resultRow,
  observation_id: 'private',
  raw_name: 'C3',
  numeric_value: null,
  ordinal_value: null,
  category_value: null,
  method_raw: null,
  ...changes,
})

const entryRow = (changes: Partial<ManualEntryRow> = {}): ManualEntryRow => ({
  id: 'typed',
  metric_id: 'c3',
  observed_at: '2026-01-02',
  created_at: '2026-01-03',
  result_raw: '0.9',
  normalized_value: 0.9,
  normalized_unit: 'g/L',
  reference_low: null,
  reference_high: null,
  source_kind: 'manual_self',
  hospital_name: null,
  doctor_name: null,
  department_name: null,
  note: null,
  ...changes,
})

function seriesOf(metric: Partial<MetricRow>, values: Partial<SeriesValues> = {}) {
  const row = metricRow(metric)
  const paths = createConversionPaths({
    operations: [],
    metrics: new Map([[row.id, row]]),
    conversions: [],
    sources: [],
  })
  return buildDetail(
    row,
    { core: [], user: [], manual: [], ...values },
    paths,
    createResultOrigins([]),
  )
}

test('values of one moment stand in the order of their origins', () => {
  const series = seriesOf({}, { core: [coreRow()], user: [privateRow()], manual: [entryRow()] })
  expect(series.points.map(({ id }) => id)).toEqual(['core', 'private', 'typed'])
  expect(series).toMatchObject({ sourceKind: 'mixed', count: 3, methodKeys: ['比浊法'] })
})

test('a series without values has only its unit', () => {
  expect(seriesOf({ method_keys: '{' })).toMatchObject({
    sourceKind: 'user',
    methodKeys: [],
    latestAt: null,
    latestNormalizedValue: null,
    latestUnit: 'g/L',
  })
})

test.each([
  ['their own', { origin_kind: 'manual', reference_low: 0 }, [0, null]],
  ['of the newest value', { origin_kind: 'manual' }, [0.7, 1.4]],
  ['of the newest value, on a report', { reference_low: 0 }, [0.7, 1.4]],
  ['of the newest value, in any unit', { standard_unit_raw: null }, [0.7, 1.4]],
  ['none in its own unit', { standard_unit_raw: 'mg/dL' }, [null, null]],
])('the range of a series: %s', (_, metric, range) => {
  const series = seriesOf(metric, {
    manual: [entryRow({ reference_low: 0.7, reference_high: 1.4 })],
  })
  expect([series.referenceLow, series.referenceHigh]).toEqual(range)
})

test('a typed-in value is judged by its own range, though its report is gone and another is alike', () => {
  const core = [
    coreRow({ raw_unit: 'mg/dL', normalized_ref_low: 0.8, normalized_ref_high: 1.6 }),
    coreRow({ id: 'newer', normalized_ref_low: 0.9, normalized_ref_high: 1.8 }),
  ]
  const manual = [entryRow({ observed_at: '2026-02-01', reference_low: 0.8, reference_high: 1.6 })]
  const { points } = combineLinkedSeries(metricRow(), [
    { series: seriesOf({}, { core }), conversion: [] },
    { series: seriesOf({ id: 'typed' }, { manual }), conversion: [] },
  ])
  expect(points.at(-1)).toMatchObject({ id: 'typed', referenceLow: 0.8, referenceHigh: 1.6 })
})

describe('what a point tells of a result', () => {
  const pointOf = (metric: Partial<MetricRow>, values: Partial<SeriesValues>) =>
    seriesOf(metric, values).points[0]

  test('an own concept has the printed number where no other is known', () => {
    const row = privateRow({ normalized_value: null, numeric_value: 12 })
    expect(pointOf({ value_kind: 'text' }, { user: [row] })).toMatchObject({
      chartable: true,
      normalizedValue: 12,
      assignmentNeedsReview: true,
    })
  })

  test('a titer', () => {
    const row = coreRow({ value_kind: 'titer', raw_value: '1:320', normalized_value: null })
    expect(pointOf({ value_kind: 'titer' }, { core: [row] })).toMatchObject({
      chartable: false,
      categoryValue: '1:320',
      ordinalValue: null,
      titer: { denominator: 320 },
    })
  })

  test('a typed-in grade', () => {
    const row = entryRow({ result_raw: '++', normalized_value: null, normalized_unit: null })
    expect(pointOf({ value_kind: 'ordinal' }, { manual: [row] })).toMatchObject({
      unitStatus: 'missing',
      ordinalValue: '++',
      qualitative: { key: 'positive_2' },
      rawName: '补体C3',
      editableMetricId: 'c3',
    })
  })
})

test.each([
  ['shown', {}, 'g/L', 0.8],
  [
    'of a value that has no place on a line',
    { raw_value: '<80', raw_unit: 'mg/dL' },
    'mg/dL',
    null,
  ],
  ['none', { raw_unit: ' ', normalized_unit: null }, null, 0.8],
])('the unit of the newest value: %s', (_, row, unit, value) => {
  const series = seriesOf({}, { core: [coreRow(row)] })
  expect([series.latestUnit, series.latestNormalizedValue]).toEqual([unit, value])
})

test('of two results of one day, on two series of a trend, the one saved last is the latest', () => {
  const anchor = metricRow()
  const later = seriesOf({}, { core: [coreRow({ created_at: '2026-01-04', raw_value: '0.9' })] })
  const earlier = seriesOf({ id: 'joined' }, { user: [privateRow()] })
  const linked = [later, earlier].map((series) => ({ series, conversion: [] }))
  expect(combineLinkedSeries(anchor, linked).latestRawValue).toBe('0.9')
})

test('series that are drawn on one lane become one in the unit of its anchor', () => {
  const anchor = metricRow({ updated_at: '2026-01-01' })
  const own = seriesOf({}, { core: [coreRow()] })
  const custom = seriesOf(
    { id: 'home', origin_kind: 'manual', standard_unit_raw: 'mg/dL', updated_at: '2026-02-01' },
    {
      manual: [
        entryRow({
          metric_id: 'home',
          observed_at: '2026-01-01',
          normalized_value: 90,
          normalized_unit: 'mg/dL',
          reference_high: 100,
        }),
      ],
    },
  )
  const toAnchor = [{ fromUnit: 'mg/dL', toUnit: 'g/L', multiplier: 0.01, offset: 0 }]
  // It was moved into this series, which took another conversion.
  const stored = { sourceNormalizedValue: 900, sourceNormalizedUnit: 'mg/L' }
  const points = custom.points.map((point) => ({ ...point, ...stored }))
  const combined = combineLinkedSeries(anchor, [
    { series: own, conversion: [] },
    { series: { ...custom, points }, conversion: toAnchor },
  ])
  expect(combined).toMatchObject({
    id: 'metric:c3',
    isCustom: false,
    sourceKind: 'mixed',
    updatedAt: '2026-02-01',
    referenceHigh: 1,
    latestNormalizedValue: 0.8,
  })
  expect(combined.points.map((point) => [point.normalizedValue, point.unitStatus])).toEqual([
    [0.9, 'comparable'],
    [0.8, 'comparable'],
  ])
  expect(combineLinkedSeries(anchor, [{ series: custom, conversion: toAnchor }])).toMatchObject({
    isCustom: true,
    sourceKind: 'custom',
  })
})

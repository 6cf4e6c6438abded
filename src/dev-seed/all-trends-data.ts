import {
  ALL_TRENDS_TEST_SERIES,
  type AllTrendsTestPoint,
  type AllTrendsTestSeries,
} from '@/dev-seed/all-trends-series'
import { dateDaysAgo } from '@/dev-seed/sample-days'
import { deleteById, printRange, type SampleRow, writeRow } from '@/dev-seed/sample-rows'
import type { Sql } from '@/platform/database.types'
import { nowISO } from '@/store/ids-and-times'
import { hasTable } from '@/store/schema/table-names'

const PREFIX = 'test-all-trends-'
const HOSPITAL = '演示医院'
const REPORT_TYPE = '开发测试报告'

/** Writes the series anew, each with what the app stores for a trend of the person's own. */
export async function seedAllTrendsTestData(db: Sql) {
  await clearAllTrendsTestData(db)
  const now = nowISO()
  const write = (table: string, row: SampleRow) => writeRow(db, table, row, 'REPLACE')
  for (const series of ALL_TRENDS_TEST_SERIES) {
    for (const [table, row] of rowsOfSeries(series, now)) await write(table, row)
    for (const [index, point] of series.points.entries()) {
      const rows = rowsOfPoint(series, point, `${series.key}-${index + 1}`, now)
      for (const [table, row] of rows) await write(table, row)
    }
  }
}

export async function clearAllTrendsTestData(db: Sql) {
  const contains = `%${PREFIX}%`
  // Only files of earlier versions have it.
  if (await hasTable(db, 'user_metric_sync_outbox')) {
    await db.run('DELETE FROM user_metric_sync_outbox WHERE payload_json LIKE ?', [contains])
  }
  await db.run(
    `DELETE FROM user_metric_operations
      WHERE source_metric_id LIKE ?1 OR target_metric_id LIKE ?1 OR payload_json LIKE ?2`,
    [`${PREFIX}%`, contains],
  )
  for (const table of [
    'user_metric_group_series_links',
    'user_metric_group_members',
    'user_metric_memberships',
    'user_metric_sources',
    'manual_metric_entries',
    'user_metrics',
    'user_metric_groups',
    'user_metric_concepts',
    'user_lab_concept_observations',
    'user_lab_concepts',
  ]) {
    await deleteById(db, table, PREFIX)
  }
  await db.run('DELETE FROM lab_reports WHERE id LIKE ?1 OR server_id LIKE ?1', [`${PREFIX}%`])
}

/** The same hour on each day, whenever and wherever the data are made. */
export function allTrendsTestTimestamp(daysAgo: number) {
  return `${dateDaysAgo(daysAgo)}T08:00:00.000Z`
}

type TableRow = readonly [table: string, row: SampleRow]

function rowsOfSeries(series: AllTrendsTestSeries, now: string): TableRow[] {
  const { key, displayName, groupKey = key, groupDisplayName = displayName, unit } = series
  const labConceptId = `${PREFIX}lab-concept-${key}`
  const conceptId = `${PREFIX}concept-${key}`
  const groupId = `${PREFIX}group-${groupKey}`
  const metricId = `${PREFIX}metric-${key}`
  const names = { display_name: displayName, normalized_name: key }
  const times = { created_at: now, updated_at: now }
  const kind = { value_kind: series.valueKind, status_scale: series.statusScale }
  return [
    [
      'user_lab_concepts',
      {
        id: labConceptId,
        server_concept_id: null,
        ...names,
        standard_unit_raw: unit,
        specimen_hint: series.specimenHint,
        ...kind,
        linked_indicator_id: null,
        match_source: 'test_seed',
        match_reason: '所有趋势开发演示',
        is_archived: 0,
        ...times,
      },
    ],
    ['user_metric_concepts', { id: conceptId, ...names, revision: 1, ...times }],
    [
      'user_metric_groups',
      {
        id: groupId,
        // A trend of two series is written for each of them, so the second one's concept names it.
        primary_concept_id: conceptId,
        display_name: groupDisplayName,
        normalized_name: groupKey,
        revision: 1,
        ...times,
      },
    ],
    [
      'user_metric_group_members',
      {
        id: `${PREFIX}member-${key}`,
        group_id: groupId,
        concept_id: conceptId,
        joined_at: now,
        revision: 1,
        ...times,
      },
    ],
    [
      'user_metrics',
      {
        id: metricId,
        concept_id: conceptId,
        ...names,
        ...kind,
        origin_kind: 'lab',
        standard_unit_raw: unit,
        reference_low: series.referenceLow,
        reference_high: series.referenceHigh,
        specimen_family: series.specimenHint,
        method_keys_json: '[]',
        linked_indicator_id: null,
        state: 'active',
        merged_into_id: null,
        revision: 0,
        ...times,
      },
    ],
    [
      'user_metric_group_series_links',
      {
        id: `${PREFIX}link-${key}`,
        group_id: groupId,
        metric_id: metricId,
        anchor_metric_id: metricId,
        conversion_indicator_id: null,
        conversion_from_unit: null,
        conversion_to_unit: null,
        conversion_multiplier: null,
        conversion_offset: null,
        revision: 1,
        ...times,
      },
    ],
    [
      'user_metric_sources',
      {
        id: `${PREFIX}source-${key}`,
        metric_id: metricId,
        source_kind: 'user_lab_concept',
        source_id: labConceptId,
        context_key: 'test-seed',
        ...times,
      },
    ],
  ]
}

function rowsOfPoint(
  series: AllTrendsTestSeries,
  point: AllTrendsTestPoint,
  pointKey: string,
  now: string,
): TableRow[] {
  const { unit, referenceLow, referenceHigh } = series
  const { rawValue, numericValue = null, flag = null } = point
  const observedAt = allTrendsTestTimestamp(point.daysAgo)
  const times = { created_at: observedAt, updated_at: observedAt }
  const reportId = `${PREFIX}report-${pointKey}`
  const lineId = `${PREFIX}report-item-${pointKey}`
  const observationId = `${PREFIX}observation-${pointKey}`
  const metricId = `${PREFIX}metric-${series.key}`
  const range = printRange(referenceLow, referenceHigh)
  const printed = { hospital_name: HOSPITAL, report_type: REPORT_TYPE }
  const line = {
    id: lineId,
    reportId,
    indicatorId: null,
    rawName: series.rawName,
    rawAbbreviation: null,
    canonicalName: series.displayName,
    resultRaw: rawValue,
    resultNumeric: numericValue,
    unitRaw: unit,
    referenceRangeRaw: range,
    referenceLow,
    referenceHigh,
    flagRaw: flag,
    verificationStatus: 'verified',
    matchConfidence: null,
    patternRaw: series.patternRaw ?? null,
    componentKind: series.componentKind ?? null,
    indicator: null,
  }
  return [
    [
      'lab_reports',
      {
        id: `${PREFIX}local-report-${pointKey}`,
        server_id: reportId,
        image_uri: null,
        ...printed,
        report_date: observedAt.slice(0, 10),
        doctor_name: null,
        status: 'verified',
        created_at: observedAt,
        review_snapshot_json: JSON.stringify({ version: 1, reportId, savedAt: now, items: [line] }),
      },
    ],
    [
      'user_lab_concept_observations',
      {
        id: observationId,
        concept_id: `${PREFIX}lab-concept-${series.key}`,
        source_report_id: reportId,
        report_item_id: lineId,
        observed_at: observedAt,
        raw_name: series.rawName,
        raw_value: rawValue,
        raw_unit: unit,
        raw_flag: flag,
        raw_reference_range: range,
        numeric_value: numericValue,
        normalized_value: numericValue,
        normalized_unit: unit,
        normalized_ref_low: referenceLow,
        normalized_ref_high: referenceHigh,
        ordinal_value: point.ordinalValue ?? null,
        category_value: point.categoryValue ?? null,
        specimen_hint: series.specimenHint,
        section_name_raw: '开发演示',
        method_raw: null,
        match_source: 'test_seed',
        normalization_reason: '仅用于本地开发展示',
        confidence: 100,
        ...printed,
        ...times,
      },
    ],
    [
      'user_metric_memberships',
      {
        id: `${PREFIX}membership-${pointKey}`,
        metric_id: metricId,
        source_kind: 'user_concept_observation',
        source_observation_id: observationId,
        source_report_id: reportId,
        source_report_item_id: lineId,
        origin_metric_id: metricId,
        assigned_by: 'test_seed',
        rule_id: null,
        operation_id: null,
        needs_review: 0,
        ...times,
      },
    ],
  ]
}

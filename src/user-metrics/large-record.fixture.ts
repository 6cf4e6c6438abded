import { INDICATOR_CATALOG } from '@/indicators/indicator-catalog'
import {
  buildLocalUserMetricMatchKey,
  buildLocalUserMetricSourceContext,
  localSpecimenFamily,
} from '@/indicators/match-keys'
import { normalizeUserMetricText } from '@/indicators/user-metric-text'
import { normalizeUserMetricUnit } from '@/indicators/user-metric-unit'
import type { Sql, SqlValue } from '@/platform/database.types'
import type { ReportItem } from '@/results/report-item'
import { createReportReviewSnapshot } from '@/results/review-snapshot'
import { sourceRowId } from '@/user-metrics/derived-ids'
import { operationPayload } from '@/user-metrics/operation-payload'
import type { UnitConversionStep } from '@/user-metrics/records'

const MANY_YEARS = { reports: 300, linesPerReport: 40, metrics: 300, operations: 200 }

const INDICATORS = INDICATOR_CATALOG.filter(({ trendable }) => trendable)
const HOSPITALS = ['云汀医院', '澜川医院', '禾屿医院', '青榆医院']
const VALUE_KINDS = { numeric: 'numeric', qualitative: 'ordinal', titer: 'categorical' }
const WORDED_RESULTS = { qualitative: ['阴性', '阳性(+)'], titer: ['1:80', '1:320'] }

const MADE_AT = '2026-01-05T08:00:00.000Z'
const MADE = { created_at: MADE_AT, updated_at: MADE_AT }

/**
 * Fills an open, empty account database with what a person collects over many years. An indicator has a
 * series for each laboratory; each operation moved some results from a later series to the first.
 */
export async function fillLargeRecord(db: Sql, size: Partial<typeof MANY_YEARS> = {}) {
  const { reports, linesPerReport, metrics, operations } = { ...MANY_YEARS, ...size }
  const allSeries = times(metrics, seriesOf)
  const moves = allSeries
    .slice(INDICATORS.length, INDICATORS.length + operations)
    .map((series) => moveOf(series, metrics))
  const moveByResult = new Map(moves.flatMap((move) => move.results.map((n) => [n, move])))

  await db.transaction(async (tx) => {
    await insert(tx, 'user_metric_concepts', allSeries.map(conceptRow))
    await insert(tx, 'user_metric_groups', allSeries.filter(hasOwnTrend).map(groupRow))
    await insert(tx, 'user_metric_group_members', allSeries.map(memberRow))
    await insert(tx, 'user_metrics', allSeries.map(metricRow))
    await insert(tx, 'user_metric_group_series_links', allSeries.map(seriesLinkRow))
    await insert(tx, 'user_metric_sources', allSeries.map(sourceRow))
    await insert(tx, 'user_metric_rules', allSeries.map(ruleRow))
    await insert(tx, 'manual_metric_entries', allSeries.filter(isNumeric).map(manualEntryRow))
    await insert(tx, 'user_metric_operations', moves.map(operationRow))
    for (let report = 0; report < reports; report += 1) {
      const results = times(linesPerReport, (line) => {
        const n = report * linesPerReport + line
        return resultOf(n, report, allSeries[n % metrics]!, moveByResult.get(n))
      })
      await insert(tx, 'lab_reports', [reportRow(report, results)])
      await insert(tx, 'observations', results.map(observationRow))
      await insert(tx, 'user_metric_memberships', results.map(membershipRow))
    }
  })
}

type Row = Record<string, SqlValue>

async function insert(tx: Sql, table: string, rows: readonly Row[]) {
  const columns = Object.keys(rows[0] ?? {})
  if (columns.length === 0) return
  await tx.run(
    `INSERT INTO ${table} (${columns.join(', ')})
      SELECT ${columns.map((column) => `value ->> '${column}'`).join(', ')} FROM json_each(?)`,
    [JSON.stringify(rows)],
  )
}

function times<Item>(count: number, itemOf: (n: number) => Item) {
  return Array.from({ length: count }, (_, n) => itemOf(n))
}

type Series = ReturnType<typeof seriesOf>
type Move = ReturnType<typeof moveOf>
type Result = ReturnType<typeof resultOf>

/** Every second laboratory prints another unit than the usual one, where there is another. */
function seriesOf(n: number) {
  const indicator = INDICATORS[n % INDICATORS.length]!
  const laboratory = Math.floor(n / INDICATORS.length)
  const conversion = laboratory % 2 === 1 ? indicator.unitConversions[0] : undefined
  return {
    n,
    id: `metric-${n}`,
    conceptId: `concept-${n}`,
    firstOfIndicator: n % INDICATORS.length,
    /** The person has put the second series of half the indicators into the trend of the first. */
    isJoined: laboratory === 1 && n % 2 === 0,
    name: indicator.displayNameZh + (laboratory === 0 ? '' : ` ${laboratory + 1}`),
    indicator,
    indicatorId: `indicator-${indicator.key}`,
    specimen: indicator.specimen,
    valueKind: VALUE_KINDS[indicator.valueType],
    unit: conversion?.fromUnit ?? indicator.canonicalUnit,
    method: `化学发光法 ${laboratory + 1}`,
    conversion,
  }
}

function hasOwnTrend({ isJoined }: Series) {
  return !isJoined
}

function isNumeric({ valueKind }: Series) {
  return valueKind === 'numeric'
}

function moveOf(source: Series, metrics: number) {
  return {
    id: `operation-${source.n}`,
    source,
    targetId: `metric-${source.firstOfIndicator}`,
    results: times(5, (nth) => source.n + nth * metrics),
  }
}

function resultOf(n: number, report: number, series: Series, move: Move | undefined) {
  const { valueType } = series.indicator
  const value = isNumeric(series) ? 20 + ((n * 7) % 100) / 10 : null
  return {
    id: `observation-${n}`,
    membershipId: `membership-${n}`,
    itemId: `item-${n}`,
    reportId: `server-${report}`,
    observedAt: dateOf(report),
    hospital: hospitalOf(report),
    series,
    move,
    value,
    text: valueType === 'numeric' ? String(value) : WORDED_RESULTS[valueType][n % 2]!,
    range: isNumeric(series) ? { text: '10-28', low: 10, high: 28 } : null,
    flag: value && value > 28 ? 'H' : null,
  }
}

/** One report every twelve days. */
function dateOf(report: number) {
  return new Date(Date.UTC(2016, 0, 1 + report * 12)).toISOString()
}

function hospitalOf(report: number) {
  return HOSPITALS[report % HOSPITALS.length]!
}

function namesOf({ name }: Series) {
  return { display_name: name, normalized_name: normalizeUserMetricText(name) }
}

function trendOf({ isJoined, firstOfIndicator, conceptId }: Series) {
  return isJoined ? `concept-${firstOfIndicator}` : conceptId
}

function conversionToFirst(series: Series): UnitConversionStep | null {
  if (!series.conversion) return null
  const { fromUnit, toUnit, multiplier, offset } = series.conversion
  return {
    sourceMetricId: series.id,
    targetMetricId: `metric-${series.firstOfIndicator}`,
    indicatorId: series.indicatorId,
    fromUnit,
    toUnit,
    multiplier,
    offset,
  }
}

const conceptRow = (series: Series): Row => ({
  id: series.conceptId,
  ...namesOf(series),
  ...MADE,
})

const groupRow = (series: Series): Row => ({
  id: series.conceptId,
  primary_concept_id: series.conceptId,
  ...namesOf(series),
  knowledge_project_key: series.indicator.projectKey ?? series.indicator.key,
  ...MADE,
})

const memberRow = (series: Series): Row => ({
  id: `member-${series.conceptId}`,
  group_id: trendOf(series),
  concept_id: series.conceptId,
  joined_at: MADE_AT,
  ...MADE,
})

const metricRow = (series: Series): Row => ({
  id: series.id,
  concept_id: series.conceptId,
  ...namesOf(series),
  value_kind: series.valueKind,
  standard_unit_raw: series.unit,
  specimen_family: localSpecimenFamily(series.specimen),
  method_keys_json: JSON.stringify([series.method]),
  linked_indicator_id: series.indicatorId,
  linked_indicator_key: series.indicator.key,
  ...MADE,
})

function seriesLinkRow(series: Series): Row {
  const conversion = series.isJoined ? conversionToFirst(series) : null
  return {
    id: `series-link-${series.id}`,
    group_id: trendOf(series),
    metric_id: series.id,
    anchor_metric_id: series.isJoined ? `metric-${series.firstOfIndicator}` : series.id,
    conversion_indicator_id: conversion?.indicatorId ?? null,
    conversion_from_unit: conversion?.fromUnit ?? null,
    conversion_to_unit: conversion?.toUnit ?? null,
    conversion_multiplier: conversion?.multiplier ?? null,
    conversion_offset: conversion?.offset ?? null,
    ...MADE,
  }
}

function sourceRow(series: Series): Row {
  const source = {
    sourceKind: 'core_indicator',
    sourceId: series.indicator.key,
    contextKey: buildLocalUserMetricSourceContext(series),
  } as const
  return {
    id: sourceRowId(source),
    metric_id: series.id,
    source_kind: source.sourceKind,
    source_id: source.sourceId,
    context_key: source.contextKey,
    ...MADE,
  }
}

const ruleRow = (series: Series): Row => ({
  id: `rule-${series.n}`,
  metric_id: series.id,
  match_key: buildLocalUserMetricMatchKey({ rawName: series.name, ...series }),
  normalized_alias: normalizeUserMetricText(series.name),
  specimen_family: localSpecimenFamily(series.specimen),
  value_kind: series.valueKind,
  unit_key: normalizeUserMetricUnit(series.unit),
  method_key: normalizeUserMetricText(series.method),
  source: 'user_confirmed',
  reason: 'user_reassigned',
  ...MADE,
})

const manualEntryRow = (series: Series): Row => ({
  id: `manual-metric-${series.n}`,
  metric_id: series.id,
  input_kind: 'numeric',
  observed_at: MADE_AT,
  result_raw: '21.5',
  normalized_value: 21.5,
  normalized_unit: series.unit,
  source_kind: 'manual_self',
  ...MADE,
})

function operationRow({ id, source, targetId, results }: Move): Row {
  const conversion = conversionToFirst(source)
  const payload = operationPayload({
    membershipIds: results.map((n) => `membership-${n}`),
    unitConversions: conversion ? [conversion] : [],
    membershipBefore: results.map((n) => ({
      id: `membership-${n}`,
      metricId: source.id,
      assignedBy: 'migration',
      ruleId: null,
      operationId: null,
      needsReview: false,
    })),
  })
  return {
    id,
    type: 'reassign',
    source_metric_id: source.id,
    target_metric_id: targetId,
    payload_json: JSON.stringify(payload),
    created_at: MADE_AT,
  }
}

const reportRow = (report: number, results: readonly Result[]): Row => ({
  id: `report-${report}`,
  server_id: `server-${report}`,
  image_uri: `file:///reports/${report}.jpg`,
  hospital_name: hospitalOf(report),
  report_date: dateOf(report),
  report_type: '检验报告',
  created_at: dateOf(report),
  review_snapshot_json: JSON.stringify(
    createReportReviewSnapshot(`server-${report}`, results.map(reportItemOf)),
  ),
})

function reportItemOf({ series, ...result }: Result): ReportItem {
  const { sortOrder: _, aliases: __, ...indicator } = series.indicator
  return {
    id: result.itemId,
    reportId: result.reportId,
    indicatorId: series.indicatorId,
    indicatorKey: indicator.key,
    rawName: series.name,
    canonicalName: indicator.displayNameZh,
    resultRaw: result.text,
    resultNumeric: result.value,
    unitRaw: series.unit,
    referenceRangeRaw: result.range?.text,
    referenceLow: result.range?.low,
    referenceHigh: result.range?.high,
    flagRaw: result.flag,
    verificationStatus: 'verified',
    matchConfidence: 100,
    specimenHint: series.specimen,
    methodRaw: series.method,
    indicator,
  }
}

const observationRow = ({ series, ...result }: Result): Row => ({
  id: result.id,
  indicator_id: series.indicatorId,
  indicator_key: series.indicator.key,
  indicator_name_zh: series.indicator.displayNameZh,
  display_category: series.indicator.displayCategory,
  canonical_unit: series.indicator.canonicalUnit,
  observed_at: result.observedAt,
  raw_value: result.text,
  raw_unit: series.unit,
  raw_flag: result.flag,
  raw_reference_range: result.range?.text ?? null,
  normalized_value: result.value,
  normalized_unit: series.unit,
  normalized_ref_low: result.range?.low ?? null,
  normalized_ref_high: result.range?.high ?? null,
  hospital_name: result.hospital,
  report_type: '检验报告',
  source_report_id: result.reportId,
  source_report_item_id: result.itemId,
  value_kind: series.valueKind,
  created_at: result.observedAt,
})

const membershipRow = ({ series, move, ...result }: Result): Row => ({
  id: result.membershipId,
  metric_id: move?.targetId ?? series.id,
  source_kind: 'core_observation',
  source_observation_id: result.id,
  source_report_id: result.reportId,
  source_report_item_id: result.itemId,
  origin_metric_id: series.id,
  assigned_by: move ? 'user_confirmed' : 'migration',
  operation_id: move?.id ?? null,
  ...MADE,
})

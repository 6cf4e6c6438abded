import { buildLocalUserMetricSourceContext, localSpecimenFamily } from '@/indicators/match-keys'
import { normalizeUserMetricText } from '@/indicators/user-metric-text'
import { normalizeValueKind } from '@/indicators/value-kinds'
import type { Sql } from '@/platform/database.types'
import {
  ownConceptId,
  conceptSeriesId,
  coreSeriesId,
  sourceRowId,
} from '@/user-metrics/derived-ids'
import type { UserMetric, UserMetricMembership, UserMetricSource } from '@/user-metrics/records'

/** A result of a saved report, and the series that it belongs to by what was measured. */
export interface LabResult extends Pick<
  UserMetricMembership,
  'sourceKind' | 'sourceObservationId' | 'sourceReportId' | 'sourceReportItemId' | 'createdAt'
> {
  seriesId: string
  /** Then its concept is the line's own, and says nothing of the trend that the save found for it. */
  isOfSave?: boolean
}

/** A series as its results tell it, and what feeds it. */
export interface LabSeries {
  metric: UserMetric
  source: UserMetricSource
}

export const CONCEPTS_OF_REPORT =
  'SELECT concept_id FROM user_lab_concept_observations WHERE source_report_id = ?2'

/** All that reports brought, or one of them, the oldest first. Rows without a time count as stored now. */
export async function readLabRecord(tx: Sql, now: string, reportId?: string) {
  const indicatorResults = await readIndicatorResults(tx, now, reportId)
  const series = new Map<string, LabSeries>()
  for (const result of indicatorResults) {
    const { seriesId, linkedIndicatorId, linkedIndicatorKey } = result
    const known = series.get(seriesId)
    if (known) {
      known.metric.linkedIndicatorId ??= linkedIndicatorId
    } else {
      const sourceId = linkedIndicatorKey ?? linkedIndicatorId ?? ''
      series.set(seriesId, describeSeries(seriesId, result, 'core_indicator', sourceId))
    }
  }
  for (const { conceptId, ...facts } of await readConcepts(tx, now, reportId)) {
    const seriesId = conceptSeriesId(conceptId)
    series.set(seriesId, describeSeries(seriesId, facts, 'user_lab_concept', conceptId))
  }
  const results: LabResult[] = [
    ...indicatorResults,
    ...(await readConceptResults(tx, now, reportId)),
  ]
  return { results, series }
}

/** What is stored with a result, or with a concept of the person's own, about its series. */
interface SeriesFacts extends Pick<
  UserMetric,
  | 'displayName'
  | 'normalizedName'
  | 'standardUnitRaw'
  | 'specimenFamily'
  | 'statusScale'
  | 'linkedIndicatorId'
  | 'linkedIndicatorKey'
  | 'createdAt'
  | 'updatedAt'
> {
  valueKind: string
}

async function readIndicatorResults(tx: Sql, now: string, reportId?: string) {
  const rows = await tx.all<Omit<LabResult, 'seriesId'> & SeriesFacts>(
    `SELECT 'core_observation' AS sourceKind, id AS sourceObservationId,
        source_report_id AS sourceReportId, source_report_item_id AS sourceReportItemId,
        indicator_name_zh AS displayName, '' AS normalizedName, value_kind AS valueKind,
        coalesce(normalized_unit, raw_unit, canonical_unit) AS standardUnitRaw,
        NULL AS specimenFamily, NULL AS statusScale, indicator_id AS linkedIndicatorId,
        nullif(trim(indicator_key), '') AS linkedIndicatorKey,
        coalesce(nullif(created_at, ''), ?1) AS createdAt,
        coalesce(nullif(created_at, ''), ?1) AS updatedAt
      FROM observations
      WHERE (indicator_id IS NOT NULL OR indicator_key IS NOT NULL)
        ${reportId ? 'AND source_report_id = ?2' : ''}
      ORDER BY created_at, id`,
    reportId ? [now, reportId] : [now],
  )
  return rows.map((row) => {
    const indicator = { indicatorKey: row.linkedIndicatorKey, indicatorId: row.linkedIndicatorId }
    return { ...row, seriesId: coreSeriesId(indicator, contextKeyOf(row)) }
  })
}

/** A concept of the person's own is one series, however its results were measured. */
function readConcepts(tx: Sql, now: string, reportId?: string) {
  return tx.all<SeriesFacts & { conceptId: string }>(
    `SELECT id AS conceptId, display_name AS displayName, normalized_name AS normalizedName,
        value_kind AS valueKind, standard_unit_raw AS standardUnitRaw,
        specimen_hint AS specimenFamily, status_scale AS statusScale,
        linked_indicator_id AS linkedIndicatorId,
        nullif(trim(linked_indicator_key), '') AS linkedIndicatorKey,
        coalesce(nullif(created_at, ''), ?1) AS createdAt,
        coalesce(nullif(updated_at, ''), nullif(created_at, ''), ?1) AS updatedAt
      FROM user_lab_concepts
      ${reportId ? `WHERE id IN (${CONCEPTS_OF_REPORT})` : ''}
      ORDER BY created_at, id`,
    reportId ? [now, reportId] : [now],
  )
}

async function readConceptResults(tx: Sql, now: string, reportId?: string) {
  const rows = await tx.all<
    Omit<LabResult, 'seriesId' | 'isOfSave'> & { conceptId: string; matchSource: string | null }
  >(
    `SELECT 'user_concept_observation' AS sourceKind, id AS sourceObservationId,
        source_report_id AS sourceReportId, report_item_id AS sourceReportItemId,
        coalesce(nullif(created_at, ''), ?1) AS createdAt, concept_id AS conceptId,
        match_source AS matchSource
      FROM user_lab_concept_observations
      ${reportId ? 'WHERE source_report_id = ?2' : ''}
      ORDER BY created_at, id`,
    reportId ? [now, reportId] : [now],
  )
  return rows.map(({ matchSource, ...row }) => ({
    ...row,
    seriesId: conceptSeriesId(row.conceptId),
    isOfSave: matchSource === 'local_row',
  }))
}

function describeSeries(
  id: string,
  facts: SeriesFacts,
  sourceKind: UserMetricSource['sourceKind'],
  sourceId: string,
): LabSeries {
  const { displayName, createdAt } = facts
  const source = { sourceKind, sourceId, contextKey: contextKeyOf(facts) }
  return {
    metric: {
      id,
      conceptId: ownConceptId(id),
      displayName,
      normalizedName: facts.normalizedName || normalizeUserMetricText(displayName),
      valueKind: normalizeValueKind(facts.valueKind),
      originKind: 'lab',
      standardUnitRaw: facts.standardUnitRaw,
      referenceLow: null,
      referenceHigh: null,
      specimenFamily: localSpecimenFamily(facts.specimenFamily),
      statusScale: facts.statusScale,
      methodKeys: [],
      linkedIndicatorId: facts.linkedIndicatorId,
      linkedIndicatorKey: facts.linkedIndicatorKey,
      state: 'active',
      mergedIntoId: null,
      revision: 0,
      createdAt,
      updatedAt: facts.updatedAt,
    },
    source: { id: sourceRowId(source), metricId: id, ...source, createdAt, updatedAt: createdAt },
  }
}

function contextKeyOf({ specimenFamily, valueKind, standardUnitRaw }: SeriesFacts) {
  return buildLocalUserMetricSourceContext({
    specimen: specimenFamily,
    valueKind: normalizeValueKind(valueKind),
    unit: standardUnitRaw,
    method: null,
  })
}

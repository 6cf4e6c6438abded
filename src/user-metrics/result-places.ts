import { projectKeyForIndicatorKey } from '@/indicators/stable-trend-keys'
import { normalizeUserMetricText } from '@/indicators/user-metric-text'
import { normalizeValueKind } from '@/indicators/value-kinds'
import type { Sql } from '@/platform/database.types'
import { parseReportReviewSnapshot } from '@/results/review-snapshot'
import { nowISO } from '@/store/ids-and-times'
import { findRows, idsOf } from '@/store/row-look-up'
import { aliasRuleId, conceptSeriesId, membershipRowId } from '@/user-metrics/derived-ids'
import {
  CONCEPTS_OF_REPORT,
  type LabResult,
  type LabSeries,
  readLabRecord,
} from '@/user-metrics/lab-series'
import type { UserMetric, UserMetricMembership, UserMetricRule } from '@/user-metrics/records'
import { insertMissingRows, MEMBERSHIPS, RULES, SOURCES } from '@/user-metrics/repository-tables'
import { addSeries, findActiveSeries } from '@/user-metrics/series-store'

/**
 * Adds what is missing: a place for each result, and the series that these and the rules are about. With the id
 * of a report that is for its results alone, and takes no longer in a larger record. Results whose concept is lost
 * are a failure, or left where they are.
 */
export async function rebuildUserMetricGroupingInTransaction(
  tx: Sql,
  reportId?: string,
  { leavesLostResults = false } = {},
) {
  const now = nowISO()
  const { results: found, series } = await readLabRecord(tx, now, reportId)
  const results = found.filter(({ seriesId }) => series.has(seriesId))
  if (results.length < found.length && !leavesLostResults) {
    throw new Error('USER_METRIC_MIGRATION_CONCEPT_MISSING')
  }
  const readPlacesOfResults = () => readPlaces(tx, reportId ? results : null)
  const places = await readPlacesOfResults()
  const rules = await readRulesOfAliases(tx, now, reportId)
  // Results that a save or the person has placed stay there, and their series here would be empty trends.
  const unsettled = results.filter((result) => {
    const place = places.get(keyOf(result))
    return !place || (place.assignedBy === 'migration' && !result.isOfSave)
  })
  const neededIds = new Set([
    ...unsettled.map(({ seriesId }) => seriesId),
    ...rules.map(({ metricId }) => metricId),
  ])
  await addMissingSeries(
    tx,
    [...series.values()].filter(({ metric }) => neededIds.has(metric.id)),
  )
  await addMissingMemberships(tx, results, places)
  await insertMissingRows(tx, RULES, rules)

  // A place whose result is gone, or has yet to come from another phone, keeps nobody from theirs.
  const placesNow = await readPlacesOfResults()
  if (!results.every((result) => placesNow.has(keyOf(result)))) {
    throw new Error('USER_METRIC_MIGRATION_COUNT_MISMATCH')
  }
  return true
}

type Place = Pick<UserMetricMembership, 'id' | 'sourceKind' | 'sourceObservationId' | 'assignedBy'>

/** By the keys of their results: of all, or of those that are given. */
async function readPlaces(
  tx: Sql,
  results: readonly LabResult[] | null,
): Promise<ReadonlyMap<string, Place>> {
  const ofResults = `WHERE (source_kind, source_observation_id) IN (
    SELECT value ->> 'sourceKind', value ->> 'sourceObservationId' FROM json_each(?))`
  const places = await tx.all<Place>(
    `SELECT id, source_kind AS sourceKind, source_observation_id AS sourceObservationId,
        assigned_by AS assignedBy
      FROM user_metric_memberships
      ${results ? ofResults : ''}`,
    results ? [JSON.stringify(results)] : [],
  )
  return new Map(places.map((place) => [keyOf(place), place]))
}

function keyOf({
  sourceKind,
  sourceObservationId,
}: Pick<Place, 'sourceKind' | 'sourceObservationId'>) {
  return `${sourceKind}|${sourceObservationId}`
}

async function addMissingSeries(tx: Sql, allSeries: readonly LabSeries[]) {
  const metrics = allSeries.map(({ metric }) => metric)
  const storedIds = await findTakenIds(tx, 'user_metrics', idsOf(metrics))
  const stored = metrics.filter(({ id }) => storedIds.has(id))
  const missing = metrics.filter(({ id }) => !storedIds.has(id))
  const sources = allSeries.map(({ source }) => source)

  await completeStoredSeries(tx, stored)
  const findRelatedIndicators = createRelatedIndicatorFinder(tx)
  for (const metric of missing) {
    await addSeries(tx, metric, await findTrendOf(tx, metric, findRelatedIndicators))
  }
  await insertMissingRows(tx, SOURCES, sources)
}

/** Notes which indicator a series stands for, and the project of a trend that holds nothing else. */
async function completeStoredSeries(tx: Sql, metrics: readonly UserMetric[]) {
  const facts = JSON.stringify(
    metrics.map((metric) => ({
      id: metric.id,
      indicatorId: metric.linkedIndicatorId,
      indicatorKey: metric.linkedIndicatorKey,
      conceptId: metric.conceptId,
      projectKey: projectKeyForIndicatorKey(metric.linkedIndicatorKey),
    })),
  )
  await tx.run(
    `UPDATE user_metrics AS metric
      SET linked_indicator_id = coalesce(linked_indicator_id, fact.value ->> 'indicatorId'),
        linked_indicator_key = coalesce(linked_indicator_key, fact.value ->> 'indicatorKey')
      FROM json_each(?) AS fact
      WHERE metric.id = fact.value ->> 'id' AND (
        linked_indicator_id IS NULL AND fact.value ->> 'indicatorId' IS NOT NULL
        OR linked_indicator_key IS NULL AND fact.value ->> 'indicatorKey' IS NOT NULL)`,
    [facts],
  )
  await tx.run(
    `UPDATE user_metric_groups AS trend SET knowledge_project_key = fact.value ->> 'projectKey'
      FROM json_each(?) AS fact
      JOIN user_metric_group_members AS member ON member.concept_id = fact.value ->> 'conceptId'
      -- The plus keeps SQLite from going through all trends without a project.
      WHERE trend.id = member.group_id AND +knowledge_project_key IS NULL
        AND fact.value ->> 'projectKey' IS NOT NULL
        AND (SELECT count(*) FROM user_metric_group_members WHERE group_id = trend.id) = 1`,
    [facts],
  )
}

/** The one trend that is about the same as the series. Where there are several, the person decides. */
async function findTrendOf(
  tx: Sql,
  { linkedIndicatorKey, linkedIndicatorId }: UserMetric,
  findRelatedIndicators: ReturnType<typeof createRelatedIndicatorFinder>,
) {
  const trends = linkedIndicatorKey
    ? await tx.all<{ id: string }>(
        'SELECT id FROM user_metric_groups WHERE knowledge_project_key = ?',
        [projectKeyForIndicatorKey(linkedIndicatorKey)],
      )
    : await tx.all<{ id: string }>(
        `SELECT DISTINCT member.group_id AS id
          FROM user_metrics AS metric
          JOIN user_metric_group_members AS member USING (concept_id)
          WHERE metric.state = 'active'
            AND metric.linked_indicator_id IN (SELECT value FROM json_each(?))`,
        [JSON.stringify(await findRelatedIndicators(linkedIndicatorId))],
      )
  return trends.length === 1 ? trends[0]!.id : null
}

/**
 * Finds the ids under which saved reports know the project of an indicator, its own among them. The reports
 * are read when the first series without a stable key asks.
 */
function createRelatedIndicatorFinder(tx: Sql) {
  let reading: ReturnType<typeof readProjectLines> | undefined
  return async function findRelatedIndicators(indicatorId: string | null) {
    if (!indicatorId) return []
    reading ??= readProjectLines(tx)
    const lines = await reading
    const ownLines = findRows(lines, 'indicatorId', indicatorId)
    const [projectKey, ...others] = new Set(ownLines.map((line) => line.projectKey))
    const related =
      projectKey && others.length === 0 ? findRows(lines, 'projectKey', projectKey) : []
    return [...new Set([indicatorId, ...related.map((line) => line.indicatorId)])]
  }
}

async function readProjectLines(tx: Sql) {
  const reports = await tx.all<{ snapshot: string }>(
    'SELECT review_snapshot_json AS snapshot FROM lab_reports WHERE review_snapshot_json IS NOT NULL',
  )
  return reports
    .flatMap(({ snapshot }) => parseReportReviewSnapshot(snapshot)?.items ?? [])
    .flatMap(({ indicatorId, indicatorProjectKey }) =>
      indicatorId && indicatorProjectKey ? { indicatorId, projectKey: indicatorProjectKey } : [],
    )
}

async function addMissingMemberships(
  tx: Sql,
  results: readonly LabResult[],
  places: ReadonlyMap<string, Place>,
) {
  const unplaced = results.filter((result) => !places.has(keyOf(result)))
  const activeSeries = await findActiveSeries(
    tx,
    unplaced.map(({ seriesId }) => seriesId),
  )
  const ids = await findTakenIds(tx, 'user_metric_memberships', unplaced.map(membershipRowId))
  const added = unplaced.map((result): UserMetricMembership => {
    const { sourceKind, sourceObservationId, createdAt, seriesId } = result
    let id = membershipRowId(result)
    // Among many thousand results two may share the short id.
    if (ids.has(id)) id += `-${sourceObservationId}`
    ids.add(id)
    // Results of a merged series are drawn where it went.
    const metricId = activeSeries.get(seriesId) ?? seriesId
    return {
      id,
      metricId,
      sourceKind,
      sourceObservationId,
      sourceReportId: result.sourceReportId,
      sourceReportItemId: result.sourceReportItemId,
      originMetricId: metricId,
      assignedBy: 'migration',
      ruleId: null,
      operationId: null,
      needsReview: false,
      createdAt,
      updatedAt: createdAt,
    }
  })
  await insertMissingRows(tx, MEMBERSHIPS, added)
}

async function findTakenIds(tx: Sql, table: string, ids: readonly string[]) {
  const taken = await tx.all<{ id: string }>(
    `SELECT id FROM ${table} WHERE id IN (SELECT value FROM json_each(?))`,
    [JSON.stringify(ids)],
  )
  return new Set(idsOf(taken))
}

/** What the person's own concepts are called on reports becomes rules, by which further results find them. */
async function readRulesOfAliases(tx: Sql, now: string, reportId?: string) {
  const aliases = await tx.all<
    Omit<UserMetricRule, 'metricId' | 'disabledAt'> & { conceptId: string }
  >(
    `SELECT alias.id, concept_id AS conceptId, match_key AS matchKey,
        normalized_alias AS normalizedAlias, specimen_family AS specimenFamily,
        alias.value_kind AS valueKind, unit_key AS unitKey, method_raw AS methodKey,
        hospital_name AS hospitalName, report_type AS reportType,
        section_name_raw AS sectionNameRaw, source, reason,
        coalesce(nullif(alias.created_at, ''), ?1) AS createdAt,
        coalesce(nullif(alias.updated_at, ''), nullif(alias.created_at, ''), ?1) AS updatedAt
      FROM user_lab_concept_aliases AS alias
      JOIN user_lab_concepts AS concept ON concept.id = concept_id
      ${reportId ? `WHERE concept_id IN (${CONCEPTS_OF_REPORT})` : ''}
      ORDER BY alias.created_at, alias.id`,
    reportId ? [now, reportId] : [now],
  )
  return aliases.map(({ id, conceptId, ...alias }): UserMetricRule => ({
    ...alias,
    id: aliasRuleId(id),
    metricId: conceptSeriesId(conceptId),
    valueKind: normalizeValueKind(alias.valueKind),
    methodKey: normalizeUserMetricText(alias.methodKey) || null,
    disabledAt: null,
  }))
}

/**
 * Moves the results that an earlier run placed to the series that they belong to by what is known of them
 * today: all, or those of one report. Resolves to their number.
 */
export async function reconcileUserMetricIdentitiesInTransaction(tx: Sql, reportId?: string) {
  const now = nowISO()
  const record = await readLabRecord(tx, now, reportId)
  const results = record.results.filter(({ isOfSave }) => !isOfSave)
  const activeSeries = await findActiveSeries(
    tx,
    results.map(({ seriesId }) => seriesId),
  )
  const places = results.map(({ sourceKind, sourceObservationId, seriesId }) => ({
    sourceKind,
    sourceObservationId,
    metricId: activeSeries.get(seriesId) ?? null,
  }))
  const moves = await tx.all<Move & { id: string }>(
    `SELECT membership.id, membership.metric_id AS fromId, place.value ->> 'metricId' AS toId
      FROM json_each(?) AS place
      JOIN user_metric_memberships AS membership
        ON source_kind = place.value ->> 'sourceKind'
        AND source_observation_id = place.value ->> 'sourceObservationId'
      WHERE assigned_by = 'migration' AND membership.metric_id <> place.value ->> 'metricId'
      ORDER BY place.key`,
    [JSON.stringify(places)],
  )
  if (moves.length === 0) return 0

  await tx.run(
    `UPDATE user_metric_memberships AS membership
      SET metric_id = move.value ->> 'toId', origin_metric_id = move.value ->> 'toId', updated_at = ?2
      FROM json_each(?1) AS move
      WHERE membership.id = move.value ->> 'id'`,
    [JSON.stringify(moves), now],
  )
  await retireEmptySeries(tx, findSuccessors(moves), now)
  return moves.length
}

/** From one series to another. */
interface Move {
  fromId: string
  toId: string
}

/** For each series that lost results, the one that got most of them. */
function findSuccessors(moves: readonly Move[]): Move[] {
  const counts = new Map<string, Map<string, number>>()
  for (const { fromId, toId } of moves) {
    const counted = counts.get(fromId) ?? new Map<string, number>()
    counts.set(fromId, counted.set(toId, (counted.get(toId) ?? 0) + 1))
  }
  return [...counts].map(([fromId, counted]) => {
    const [most] = [...counted].sort(([, one], [, other]) => other - one)
    return { fromId, toId: most![0] }
  })
}

/** A series without values goes into its successor, with the sources and rules that bring it new ones. */
async function retireEmptySeries(tx: Sql, successors: readonly Move[], now: string) {
  const emptied = await tx.all(
    `SELECT series.value ->> 'fromId' AS fromId, series.value ->> 'toId' AS toId
      FROM json_each(?) AS series
      WHERE series.value ->> 'fromId' NOT IN (SELECT metric_id FROM user_metric_memberships)
        AND series.value ->> 'fromId' NOT IN (SELECT metric_id FROM manual_metric_entries)`,
    [JSON.stringify(successors)],
  )
  const binds = [JSON.stringify(emptied), now]
  for (const table of ['user_metric_sources', 'user_metric_rules']) {
    await tx.run(
      `UPDATE ${table} SET metric_id = series.value ->> 'toId', updated_at = ?2
        FROM json_each(?1) AS series
        WHERE metric_id = series.value ->> 'fromId'`,
      binds,
    )
  }
  await tx.run(
    `UPDATE user_metrics AS metric
      SET state = 'merged', merged_into_id = series.value ->> 'toId', updated_at = ?2
      FROM json_each(?1) AS series
      WHERE metric.id = series.value ->> 'fromId' AND state = 'active'`,
    binds,
  )
}

import { isSameUnit } from '@/indicators/same-unit'
import { projectKeyForIndicatorKey } from '@/indicators/stable-trend-keys'
import { unitKey } from '@/indicators/unit-key'
import { stableUserMetricHash } from '@/indicators/user-metric-hash'
import { normalizeUserMetricText } from '@/indicators/user-metric-text'
import type { Sql } from '@/platform/database.types'
import type { LocalResultProjection } from '@/reports/result-projection'
import type { ReportItem } from '@/results/report-item'
import { newId } from '@/store/ids-and-times'
import { describeNewTrend } from '@/user-metrics/changes/new-trends'
import { linkToItself } from '@/user-metrics/changes/series-links'
import {
  CONCEPTS,
  GROUP_MEMBERS,
  GROUP_SERIES_LINKS,
  GROUPS,
  insertMissingRows,
  insertRows,
  METRICS,
} from '@/user-metrics/repository-tables'
import { resolveActiveTrendAssignmentMetric } from '@/user-metrics/trend-assignment-store'

/** A line of a report, as far as it says on which trend it belongs. */
export type PlacedLine = Pick<
  ReportItem,
  | 'id'
  | 'rawName'
  | 'indicatorId'
  | 'trendAssignmentMode'
  | 'trendTargetMetricId'
  | 'trendTargetGroupId'
  | 'trendTargetStableKey'
  | 'trendNewMetricName'
>

interface Trend {
  id: string
  conceptId: string
  name: string
}

interface NewTrend {
  id: string
  name: string
  /** One that is there already; else the trend gets its own. */
  conceptId?: string
  projectKey?: string
}

/** A series of results that can be compared with each other. A trend has one for each unit and kind. */
interface Lane {
  id: string
  valueKind: string
  unit: string | null
  statusScale: string | null
}

/**
 * Finds for each line of a report the lane that it belongs on, and makes what is missing. It remembers what
 * it has read, so it serves one transaction, and one line after the other.
 */
export function createLocalReportLaneWriter(tx: Sql, now: string) {
  const trendsByProject = new Map<string, Trend[]>()
  const lanesByTrend = new Map<string, Lane[]>()
  const made = { revision: 1, createdAt: now, updatedAt: now }

  /** `reportKey` is the service's id of the report; the preferred lane is the one that the line is on. */
  return async function placeLine(
    reportKey: string,
    line: PlacedLine,
    projection: LocalResultProjection,
    preferredMetricId?: string,
  ): Promise<string> {
    const targetId = preferredMetricId ?? (await findChosenLane(tx, line))
    const trend = targetId
      ? await findTrendOfLane(targetId)
      : await findOrMakeTrend(reportKey, line, projection)

    const lanes = lanesByTrend.get(trend.id) ?? (await readLanes(tx, trend.id))
    lanesByTrend.set(trend.id, lanes)
    const fitting = lanes.filter((lane) => fits(lane, projection))
    const lane = fitting.find(({ id }) => id === targetId) ?? fitting[0]
    if (lane) return lane.id

    const added = await addLane(trend, line, projection)
    lanes.push(added)
    return added.id
  }

  async function findTrendOfLane(metricId: string): Promise<Trend> {
    const lane = await tx.first<{ conceptId: string; name: string; trendId: string | null }>(
      `SELECT metric.concept_id AS conceptId, metric.display_name AS name,
          coalesce(link.group_id, member.group_id) AS trendId
        FROM user_metrics metric
        LEFT JOIN user_metric_group_series_links link ON link.metric_id = metric.id
        LEFT JOIN user_metric_group_members member ON member.concept_id = metric.concept_id
        WHERE metric.id = ? AND metric.state = 'active'`,
      [metricId],
    )
    if (!lane) throw new Error('LOCAL_TREND_TARGET_NOT_FOUND')
    const { conceptId, name, trendId } = lane
    const trend = trendId && (await readTrend(tx, trendId))
    return trend || makeTrend({ id: conceptId, name, conceptId })
  }

  async function findOrMakeTrend(
    reportKey: string,
    line: PlacedLine,
    { key, indicator }: LocalResultProjection,
  ): Promise<Trend> {
    const ownId = `local-project:${reportKey}:${line.id}`
    if (line.trendAssignmentMode === 'new') {
      const name = line.trendNewMetricName?.trim() || line.rawName
      return makeTrend({ id: `${ownId}:${stableUserMetricHash(name)}`, name })
    }

    const name = indicator?.displayNameZh || line.rawName
    const projectKey = projectKeyForIndicatorKey(key)
    if (!projectKey) return makeTrend({ id: ownId, name })
    const [trend, ...others] = await findTrendsOfProject(projectKey)
    if (others.length > 0) return makeTrend({ id: ownId, name })
    if (trend) return trend

    const added = await makeTrend({ id: `local-project:${projectKey}`, name, projectKey })
    trendsByProject.set(projectKey, [added])
    return added
  }

  async function findTrendsOfProject(projectKey: string) {
    const trends =
      trendsByProject.get(projectKey) ??
      (await tx.all<Trend>(
        `${SELECT_TREND} WHERE knowledge_project_key = ? ORDER BY created_at, id`,
        [projectKey],
      ))
    trendsByProject.set(projectKey, trends)
    return trends
  }

  /**
   * Where the trend is there already, it keeps its name. Since then it may have been joined to another and taken
   * out again, which gave it another id.
   */
  async function makeTrend({
    id,
    name,
    conceptId = `concept-${id}`,
    projectKey,
  }: NewTrend): Promise<Trend> {
    const names = { displayName: name, normalizedName: normalizeUserMetricText(name) }
    const { concept, group, member } = describeNewTrend({ id: conceptId, ...names }, now, {
      id,
      knowledgeProjectKey: projectKey ?? null,
    })
    await insertMissingRows(tx, CONCEPTS, [concept])
    await insertMissingRows(tx, GROUPS, [group])
    await insertMissingRows(tx, GROUP_MEMBERS, [member])
    const trend = await tx.first<Trend>(
      `${SELECT_TREND} WHERE id = ?1 OR primary_concept_id = ?2 ORDER BY id = ?1 DESC`,
      [id, conceptId],
    )
    return trend!
  }

  async function addLane(
    trend: Trend,
    line: PlacedLine,
    { key, value, normalizedUnit }: LocalResultProjection,
  ): Promise<Lane> {
    const { kind, statusScale } = value
    const signature = `${trend.id}|${kind}|${unitKey(normalizedUnit)}|${statusScale ?? ''}`
    const usualId = `local-metric:${stableUserMetricHash(signature)}`
    // The person may have moved that series to another trend.
    const isTaken = await tx.first('SELECT 1 FROM user_metrics WHERE id = ?', [usualId])
    const id = isTaken ? `${usualId}:${newId()}` : usualId

    await insertRows(tx, METRICS, [
      {
        id,
        conceptId: trend.conceptId,
        displayName: trend.name,
        normalizedName: normalizeUserMetricText(trend.name),
        valueKind: kind,
        originKind: 'lab',
        standardUnitRaw: normalizedUnit,
        referenceLow: null,
        referenceHigh: null,
        specimenFamily: null,
        statusScale,
        methodKeys: [],
        linkedIndicatorId: line.indicatorId ?? null,
        linkedIndicatorKey: key,
        state: 'active',
        mergedIntoId: null,
        ...made,
      },
    ])
    await insertRows(tx, GROUP_SERIES_LINKS, [linkToItself(id, trend.id, made)])
    return { id, valueKind: kind, unit: normalizedUnit, statusScale }
  }
}

/** The lane that the person chose for the line, if any. */
async function findChosenLane(tx: Sql, line: PlacedLine) {
  if (line.trendAssignmentMode !== 'existing') return null
  const laneId = await resolveActiveTrendAssignmentMetric(tx, {
    targetMetricId: line.trendTargetMetricId,
    targetGroupId: line.trendTargetGroupId,
    targetStableKey: line.trendTargetStableKey,
  })
  if (!laneId) throw new Error('LOCAL_TREND_TARGET_NOT_FOUND')
  return laneId
}

const SELECT_TREND = `
  SELECT id, primary_concept_id AS conceptId, display_name AS name
  FROM user_metric_groups`

function readTrend(tx: Sql, id: string) {
  return tx.first<Trend>(`${SELECT_TREND} WHERE id = ?`, [id])
}

/**
 * Results of reports never join a series that the person made by hand. A plain join would go through all
 * active series of the record.
 */
function readLanes(tx: Sql, trendId: string) {
  return tx.all<Lane>(
    `SELECT metric.id, metric.value_kind AS valueKind, metric.standard_unit_raw AS unit,
        metric.status_scale AS statusScale
      FROM user_metric_group_series_links link
      CROSS JOIN user_metrics metric ON metric.id = link.metric_id
      WHERE link.group_id = ? AND metric.state = 'active' AND metric.origin_kind = 'lab'
      ORDER BY metric.created_at, metric.id`,
    [trendId],
  )
}

function fits(lane: Lane, { value, normalizedUnit }: LocalResultProjection) {
  return (
    lane.valueKind === value.kind &&
    lane.statusScale === value.statusScale &&
    isSameUnit(lane.unit, normalizedUnit)
  )
}

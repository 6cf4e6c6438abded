import { compareIds } from '@/indicators/collation'
import { checkLocalMetricCompatibility } from '@/indicators/lane-compatibility'
import { buildLocalUserMetricSourceContext } from '@/indicators/match-keys'
import { normalizeUserMetricText } from '@/indicators/user-metric-text'
import { findRow, findRows } from '@/store/row-look-up'
import type { UserMetricChangeSet } from '@/user-metrics/change-set'
import { checkGroupingLane } from '@/user-metrics/changes/concept-grouping'
import { startTrend } from '@/user-metrics/changes/new-trends'
import { linkSeries } from '@/user-metrics/changes/series-links'
import { ownConceptId, coreSeriesId, sourceRowId } from '@/user-metrics/derived-ids'
import type {
  UserMetric,
  UserMetricRepositorySnapshot,
  UserMetricSource,
} from '@/user-metrics/records'
import { activeGroupSeries, findMetricGroup, isShown } from '@/user-metrics/snapshot-queries'
import { findCommonIndicator, sharedSourceIndicatorIds } from '@/user-metrics/trend-projects'

type Snapshot = UserMetricRepositorySnapshot

/** The series that values leave, each with "lab" when results of reports are among them. */
export type MovingSeries = ReadonlyMap<UserMetric, UserMetric['originKind']>

export interface Destination {
  /** Stands for the trend that the values go to. */
  target: UserMetric
  /** By each series that values leave: the one that takes them. */
  lanes: ReadonlyMap<UserMetric, UserMetric>
  /** What has to be there first. */
  opened: UserMetricChangeSet
  isNewTrend: boolean
}

export interface CoreIndicatorTarget {
  indicatorId: string | null
  indicatorKey: string
  projectKey: string | null
  displayName: string
}

/** Finds a series in the target's trend for the values of each moving one, and adds those that it lacks. */
export function findLanesInTrend(
  snapshot: Snapshot,
  {
    target,
    projectKey,
    moving,
  }: { target: UserMetric; projectKey: string | null; moving: MovingSeries },
  now: string,
  newId: () => string,
): Destination {
  const known = findMetricGroup(snapshot, target)
  const started = known ? null : startTrend(snapshot, target, now, projectKey)
  const trend = known ?? started!.groups[0]!
  const present = [...new Set([target, ...activeGroupSeries(snapshot, trend.id)])]
  if (present.some((metric) => moving.has(metric))) {
    throw new Error('USER_METRIC_REASSIGN_SAME_TARGET')
  }

  const lanes = new Map<UserMetric, UserMetric>()
  for (const metric of [...moving.keys()].sort(byId)) {
    const hasResults = moving.get(metric) === 'lab'
    const lane = [...present, ...lanes.values()]
      .sort(byId)
      // Results of reports never go among typed-in values.
      .filter(({ originKind }) => originKind === 'lab' || !hasResults)
      .find((one) => checkGroupingLane(snapshot, metric, one).compatible)
    lanes.set(
      metric,
      lane ?? {
        ...metric,
        id: `metric-${newId()}`,
        conceptId: trend.primaryConceptId,
        displayName: trend.displayName,
        normalizedName: trend.normalizedName,
        originKind: hasResults ? 'lab' : target.originKind,
        ...findIndicator(snapshot, metric, present),
        revision: 1,
        createdAt: now,
        updatedAt: now,
      },
    )
  }

  const added = [...new Set([target, ...lanes.values()])].filter(
    (metric) => findRow(snapshot.metrics, 'id', metric.id) !== metric,
  )
  const unplaced = new Set(started ? [target, ...added] : added)
  return {
    target,
    lanes,
    opened: {
      ...started,
      metrics: added,
      groupSeriesLinks: [...unplaced].map((metric) =>
        linkSeries(snapshot, metric, metric, trend.id, now),
      ),
      sources: added.flatMap((metric) => describeSource(metric, now)),
    },
    isNewTrend: false,
  }
}

function byId(a: UserMetric, b: UserMetric) {
  return compareIds(a.id, b.id)
}

/** The built-in indicator that a series is about: its own, or else the only one of the trend that it joins. */
function findIndicator(
  snapshot: Snapshot,
  metric: UserMetric,
  trend: readonly UserMetric[],
): Pick<UserMetric, 'linkedIndicatorId' | 'linkedIndicatorKey'> {
  const own = findCommonIndicator(snapshot, [metric])
  const common = findCommonIndicator(snapshot, trend)
  return {
    linkedIndicatorId:
      metric.linkedIndicatorId ?? own.linkedIndicatorId ?? common.linkedIndicatorId,
    linkedIndicatorKey: own.linkedIndicatorKey ?? common.linkedIndicatorKey,
  }
}

/** Starts a trend that takes all values, if they can stand in one series. */
export function openNewTrend(
  snapshot: Snapshot,
  {
    displayName,
    sources,
    moving,
    allowProjectLane,
  }: {
    displayName: string
    sources: readonly UserMetric[]
    moving: MovingSeries
    allowProjectLane: boolean
  },
  now: string,
  newId: () => string,
): Destination {
  const model = sources[0]!
  const id = `metric-${newId()}`
  const target: UserMetric = {
    ...model,
    id,
    conceptId: ownConceptId(id),
    displayName,
    normalizedName: normalizeUserMetricText(displayName),
    originKind: [...moving.values()].includes('lab') ? 'lab' : 'manual',
    linkedIndicatorId: null,
    revision: 1,
    createdAt: now,
    updatedAt: now,
  }
  const isTaken = findRows(snapshot.metrics, 'normalizedName', target.normalizedName).some(
    (metric) =>
      metric.originKind === target.originKind &&
      isShown(snapshot, metric) &&
      checkLocalMetricCompatibility(
        model,
        metric,
        snapshot.conversions,
        sharedSourceIndicatorIds(snapshot, model, metric),
      ).compatible,
  )
  if (isTaken) throw new Error('USER_METRIC_NAME_CONFLICT')
  for (const source of sources) {
    const { code } = allowProjectLane
      ? checkGroupingLane(snapshot, source, target)
      : checkLocalMetricCompatibility(source, target, snapshot.conversions, [])
    if (code) throw new Error(code)
  }
  return {
    target,
    lanes: new Map(sources.map((source) => [source, target])),
    opened: startTrend(snapshot, target, now),
    isNewTrend: true,
  }
}

/** Any series of the project's trend, where there is just one. Results from reports go to the same trend. */
export function findSeriesOfProject(snapshot: Snapshot, projectKey: string | null) {
  if (!projectKey) return undefined
  const [trend, ...others] = findRows(snapshot.groups, 'knowledgeProjectKey', projectKey)
  return trend && others.length === 0 ? activeGroupSeries(snapshot, trend.id)[0] : undefined
}

/** The built-in indicator's series for values like those of the model. It may not be stored yet. */
export function describeCoreSeries(
  snapshot: Snapshot,
  { indicatorId, indicatorKey, displayName }: CoreIndicatorTarget,
  model: UserMetric,
  now: string,
): UserMetric {
  const id = coreSeriesId({ indicatorKey }, contextKeyOf(model))
  const stored = findRow(snapshot.metrics, 'id', id)
  if (stored?.state === 'active') return stored
  return {
    ...model,
    id,
    conceptId: ownConceptId(id),
    displayName,
    normalizedName: normalizeUserMetricText(displayName),
    originKind: 'lab',
    linkedIndicatorId: indicatorId,
    linkedIndicatorKey: indicatorKey,
    revision: (stored?.revision ?? 0) + 1,
    createdAt: now,
    updatedAt: now,
  }
}

/** Ties a series to the built-in indicator that it is about. */
function describeSource(metric: UserMetric, now: string): UserMetricSource[] {
  const sourceId = metric.linkedIndicatorKey ?? metric.linkedIndicatorId
  if (!sourceId) return []
  const source = {
    sourceKind: 'core_indicator' as const,
    sourceId,
    contextKey: contextKeyOf(metric),
  }
  return [
    { id: sourceRowId(source), metricId: metric.id, ...source, createdAt: now, updatedAt: now },
  ]
}

function contextKeyOf({ specimenFamily, valueKind, standardUnitRaw, methodKeys }: UserMetric) {
  return buildLocalUserMetricSourceContext({
    specimen: specimenFamily,
    valueKind,
    unit: standardUnitRaw,
    method: methodKeys[0],
  })
}

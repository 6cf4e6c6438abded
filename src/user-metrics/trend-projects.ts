import { compareIds } from '@/indicators/collation'
import { projectKeyForIndicatorKey, stableIndicatorDomain } from '@/indicators/stable-trend-keys'
import { findRow, findRows, idsOf } from '@/store/row-look-up'
import { beganOwnTrend } from '@/user-metrics/derived-ids'
import type { TrendStructure, UserMetric } from '@/user-metrics/records'
import {
  findMetricGroup,
  groupConceptIds,
  metricIndicatorDomains,
  requireGroup,
} from '@/user-metrics/snapshot-queries'

/** The built-in projects that a series belongs to: its trend's, and its indicator's. */
export function metricStableProjectKeys(snapshot: TrendStructure, metric: UserMetric): Set<string> {
  const group = findMetricGroup(snapshot, metric)
  const keys = [group?.knowledgeProjectKey, projectKeyForIndicatorKey(metric.linkedIndicatorKey)]
  return new Set(keys.filter((key) => typeof key === 'string'))
}

export function sharesStableProjectIdentity(
  snapshot: TrendStructure,
  metric: UserMetric,
  other: UserMetric,
) {
  const keys = metricStableProjectKeys(snapshot, metric)
  return [...metricStableProjectKeys(snapshot, other)].some((key) => keys.has(key))
}

/** The built-in indicators that both series stand for. */
export function sharedSourceIndicatorIds(
  snapshot: TrendStructure,
  metric: UserMetric,
  other: UserMetric,
): string[] {
  const ids = metricIndicatorDomains(snapshot, metric)
  return metricIndicatorDomains(snapshot, other).filter((id) => ids.includes(id))
}

/** The one project, or else the one indicator, that all of the series are about. */
export function findCommonDomain(snapshot: TrendStructure, series: readonly UserMetric[]) {
  return stableIndicatorDomain({
    projectKey: findOnly(series.flatMap((one) => [...metricStableProjectKeys(snapshot, one)])),
    legacyIndicatorId: findOnly(series.flatMap((one) => metricIndicatorDomains(snapshot, one))),
  })
}

/** The built-in indicator that all of the series are about, for one that joins them. */
export function findCommonIndicator(
  snapshot: TrendStructure,
  series: readonly UserMetric[],
): Pick<UserMetric, 'linkedIndicatorId' | 'linkedIndicatorKey'> {
  const ids = series.flatMap((metric) => metricIndicatorDomains(snapshot, metric))
  const keys = series.flatMap(({ linkedIndicatorKey }) => linkedIndicatorKey ?? [])
  return { linkedIndicatorId: findOnly(ids) ?? null, linkedIndicatorKey: findOnly(keys) ?? null }
}

function findOnly(keys: readonly string[]) {
  const [first, ...others] = new Set(keys)
  return others.length === 0 ? first : undefined
}

/** What is about one thing within a trend, and leaves it together. */
export interface UserMetricGroupProject {
  conceptIds: readonly string[]
  primaryConceptId: string
}

/** The project that leads the trend comes first. */
export function resolveUserMetricGroupProjects(
  snapshot: TrendStructure,
  groupId: string,
): UserMetricGroupProject[] {
  const group = requireGroup(snapshot, groupId)
  const concepts = groupConceptIds(snapshot, groupId).map((id) => {
    const series = findRows(snapshot.metrics, 'conceptId', id)
    const active = series.filter(({ state }) => state === 'active')
    const concept = findRow(snapshot.concepts, 'id', id)
    const isOwn = concept && beganOwnTrend(concept)
    const domain = (!isOwn && findCommonDomain(snapshot, active)) || `concept:${id}`
    return { id, project: [domain, ...findJoinings(snapshot, id)].join('|') }
  })
  const leads = (conceptId: string) => conceptId === group.primaryConceptId
  return [...new Set(concepts.map(({ project }) => project))]
    .map((project) => {
      const conceptIds = findRows(concepts, 'project', project).map(({ id }) => id)
      return { conceptIds, primaryConceptId: conceptIds.find(leads) ?? conceptIds[0]! }
    })
    .sort(
      ({ primaryConceptId: a }, { primaryConceptId: b }) =>
        Number(leads(b)) - Number(leads(a)) || compareIds(a, b),
    )
}

/**
 * The changes by which the person put the concept into other trends. What they joined they can also take apart,
 * even if it is about the same as the rest.
 */
function findJoinings({ operations }: TrendStructure, conceptId: string) {
  const joinings = findRows(operations, 'type', 'group').filter(
    ({ status, payload: { sourceConceptId, groupMemberBefore } }) =>
      status === 'applied' &&
      (sourceConceptId === conceptId ||
        groupMemberBefore.some((member) => member.conceptId === conceptId)),
  )
  return idsOf(joinings)
}

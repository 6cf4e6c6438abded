import { findCatalogEntry } from '@/indicators/catalog-lookup'
import { withoutResultForm } from '@/indicators/printed-names'
import { projectKeyForIndicatorKey } from '@/indicators/stable-trend-keys'
import { isTracked, type ReportItem } from '@/results/report-item'
import { findRow } from '@/store/row-look-up'
import type { UserMetricChangeSet } from '@/user-metrics/change-set'
import { linkSeries } from '@/user-metrics/changes/series-links'
import type {
  UserMetric,
  UserMetricConcept,
  UserMetricGroup,
  UserMetricGroupMember,
  UserMetricRepositorySnapshot,
} from '@/user-metrics/records'

/** The name of a trend that begins with this line, and takes all forms of a test that belong together. */
export function nameNewTrend(
  line: Pick<ReportItem, 'rawName' | 'matchReason' | 'indicatorKey' | 'indicator'>,
) {
  if (!isTracked(line)) return line.rawName
  const key = line.indicatorKey || line.indicator?.key
  const name = line.indicator?.displayNameZh || findCatalogEntry(key)?.displayNameZh
  if (!name) return line.rawName
  return projectKeyForIndicatorKey(key) === key ? name : withoutResultForm(name)
}

/** What a trend begins with, before it has a series: its concept, under whose name and id it stands. */
export function describeNewTrend(
  {
    id: conceptId,
    displayName,
    normalizedName,
  }: Pick<UserMetricConcept, 'id' | 'displayName' | 'normalizedName'>,
  now: string,
  {
    id = conceptId,
    knowledgeProjectKey = null,
  }: Partial<Pick<UserMetricGroup, 'id' | 'knowledgeProjectKey'>> = {},
) {
  const made = { revision: 1, createdAt: now, updatedAt: now }
  const names = { displayName, normalizedName }
  const concept: UserMetricConcept = { id: conceptId, ...names, ...made }
  const group: UserMetricGroup = {
    id,
    primaryConceptId: conceptId,
    ...names,
    knowledgeProjectKey,
    ...made,
  }
  const member: UserMetricGroupMember = {
    id: `member-${conceptId}`,
    groupId: id,
    conceptId,
    joinedAt: now,
    ...made,
  }
  return { concept, group, member }
}

/** Everything that a trend of its own begins with, for a series that has none. */
export function startTrend(
  snapshot: UserMetricRepositorySnapshot,
  metric: UserMetric,
  now: string,
  knowledgeProjectKey: string | null = null,
) {
  const { conceptId: id, displayName, normalizedName } = metric
  const known = findRow(snapshot.concepts, 'id', id)
  const names = known ?? { id, displayName, normalizedName }
  const { concept, group, member } = describeNewTrend(names, now, { knowledgeProjectKey })
  return {
    concepts: [known ?? concept],
    groups: [group],
    groupMembers: [member],
    metrics: [metric],
    groupSeriesLinks: [linkSeries(snapshot, metric, metric, id, now)],
  } satisfies UserMetricChangeSet
}

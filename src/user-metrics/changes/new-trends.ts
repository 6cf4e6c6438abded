import { findRow } from '@/store/row-look-up'
import type { UserMetricChangeSet } from '@/user-metrics/change-set'
import { linkSeries } from '@/user-metrics/changes/series-links'
import type { UserMetric, UserMetricRepositorySnapshot } from '@/user-metrics/records'

/** Everything that a trend of its own begins with, for a series that has none. */
export function startTrend(
  snapshot: UserMetricRepositorySnapshot,
  metric: UserMetric,
  now: string,
  knowledgeProjectKey: string | null = null,
) {
  const { conceptId, displayName, normalizedName } = metric
  const stamps = { revision: 1, createdAt: now, updatedAt: now }
  const concept = findRow(snapshot.concepts, 'id', conceptId) ?? {
    id: conceptId,
    displayName,
    normalizedName,
    ...stamps,
  }
  return {
    concepts: [concept],
    groups: [{ ...concept, ...stamps, primaryConceptId: conceptId, knowledgeProjectKey }],
    groupMembers: [
      { id: `member-${conceptId}`, groupId: conceptId, conceptId, joinedAt: now, ...stamps },
    ],
    metrics: [metric],
    groupSeriesLinks: [linkSeries(snapshot, metric, metric, conceptId, now)],
  } satisfies UserMetricChangeSet
}

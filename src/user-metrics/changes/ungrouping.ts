import { compareTexts } from '@/indicators/collation'
import { findRow, findRows, idsOf } from '@/store/row-look-up'
import { revise, type UserMetricChangeSet, type UserMetricPlan } from '@/user-metrics/change-set'
import { describeNewTrend } from '@/user-metrics/changes/new-trends'
import { linkSeries } from '@/user-metrics/changes/series-links'
import { journalOperation } from '@/user-metrics/operation-payload'
import type {
  UserMetric,
  UserMetricGroup,
  UserMetricGroupMember,
  UserMetricGroupSeriesLink,
  UserMetricOperation,
  UserMetricOperationPayload,
  UserMetricRepositorySnapshot,
} from '@/user-metrics/records'
import { snapshotAfter } from '@/user-metrics/repository-snapshot'
import { activeGroupSeries, requireConcept, requireGroup } from '@/user-metrics/snapshot-queries'
import { resolveUserMetricGroupProjects } from '@/user-metrics/trend-projects'

type Snapshot = UserMetricRepositorySnapshot

/** Gives a concept, and all that is about the same as it, trends of their own again. */
export function removeUserMetricGroupMember({
  groupId,
  conceptId,
}: {
  groupId: string
  conceptId: string
}): UserMetricPlan<void> {
  return (snapshot, now, newId) => {
    const group = requireGroup(snapshot, groupId)
    if (conceptId === group.primaryConceptId) {
      throw new Error('USER_METRIC_GROUP_PRIMARY_CANNOT_REMOVE')
    }
    const project = resolveUserMetricGroupProjects(snapshot, groupId).find(({ conceptIds }) =>
      conceptIds.includes(conceptId),
    )
    if (!project) throw new Error('USER_METRIC_GROUP_MEMBER_NOT_FOUND')

    const { conceptIds } = project
    const isLeaving = (row: { conceptId: string }) => conceptIds.includes(row.conceptId)
    const series = activeGroupSeries(snapshot, groupId)
    const leavingIds = idsOf(series.filter(isLeaving))
    const links = snapshot.groupSeriesLinks.filter(
      ({ metricId, anchorMetricId }) =>
        leavingIds.includes(metricId) || leavingIds.includes(anchorMetricId),
    )
    const operation = journalOperation(
      'remove_member',
      {
        sourceConceptId: project.primaryConceptId,
        targetConceptId: group.primaryConceptId,
        groupBefore: [
          group,
          ...conceptIds.flatMap((id) => findRows(snapshot.groups, 'primaryConceptId', id)),
        ],
        groupMemberBefore: findRows(snapshot.groupMembers, 'groupId', groupId).filter(isLeaving),
        groupSeriesLinkBefore: links,
        movedMetricIds: leavingIds,
      },
      now,
      newId,
    )
    // Series that stay may have been drawn on the lane of one that leaves.
    const redrawn = series.filter(
      (metric) => isLeaving(metric) || links.some(({ metricId }) => metricId === metric.id),
    )
    return {
      result: undefined,
      changes: { ...sendHome(snapshot, group, conceptIds, redrawn, now), operations: [operation] },
    }
  }
}

/** Takes a trend apart. What was joined to it last goes back to where it was, all else to its own home. */
export function dissolveUserMetricGroup(groupId: string): UserMetricPlan<void> {
  return (snapshot, now, newId) => {
    const group = requireGroup(snapshot, groupId)
    const grouping = latestAppliedGroupOperation(snapshot, group)
    const changes = grouping
      ? undoGrouping(snapshot, group, grouping, now, newId)
      : sendAllHome(snapshot, group, now, newId)
    return { result: undefined, changes }
  }
}

/** The last joining to the trend that was not taken back. */
export function latestAppliedGroupOperation(
  snapshot: Snapshot,
  group: UserMetricGroup,
): UserMetricOperation | null {
  const [latest] = findRows(snapshot.operations, 'type', 'group')
    .filter(
      ({ status, payload }) =>
        status === 'applied' &&
        payload.targetConceptId === group.primaryConceptId &&
        payload.groupBefore.some(({ id }) => id === group.id),
    )
    .sort((a, b) => compareTexts(b.createdAt, a.createdAt))
  return latest ?? null
}

function sendAllHome(
  snapshot: Snapshot,
  group: UserMetricGroup,
  now: string,
  newId: () => string,
): UserMetricChangeSet {
  const { displayName, normalizedName } = requireConcept(snapshot, group.primaryConceptId)
  const members = findRows(snapshot.groupMembers, 'groupId', group.id)
  if (members.length < 2) throw new Error('USER_METRIC_GROUP_NOT_GROUPED')
  const conceptIds = members
    .map(({ conceptId }) => conceptId)
    .filter((id) => id !== group.primaryConceptId)
  const series = activeGroupSeries(snapshot, group.id)
  const operation = journalOperation(
    'dissolve_group',
    {
      targetConceptId: group.primaryConceptId,
      groupBefore: [group],
      groupMemberBefore: members,
      groupSeriesLinkBefore: findRows(snapshot.groupSeriesLinks, 'groupId', group.id),
      movedMetricIds: idsOf(series),
    },
    now,
    newId,
  )
  const { groups, ...moves } = sendHome(snapshot, group, conceptIds, series, now)
  return {
    ...moves,
    groups: [revise(group, { displayName, normalizedName }, now), ...groups],
    operations: [operation],
  }
}

/** The concepts get trends of their own, and each of the series a lane of its own. */
function sendHome(
  snapshot: Snapshot,
  group: UserMetricGroup,
  conceptIds: readonly string[],
  series: readonly UserMetric[],
  now: string,
) {
  const groupMembers = findRows(snapshot.groupMembers, 'groupId', group.id)
    .filter(({ conceptId }) => conceptIds.includes(conceptId))
    .map((member) => moveHome(snapshot, member, now))
  return {
    groups: openMissingHomes(snapshot, groupMembers, now),
    groupMembers,
    favoriteShare: shareStar(group, groupMembers),
    groupSeriesLinks: series.map((metric) => {
      const leaving = groupMembers.find(({ conceptId }) => conceptId === metric.conceptId)
      return linkSeries(snapshot, metric, metric, leaving?.groupId ?? group.id, now)
    }),
  }
}

function shareStar(group: UserMetricGroup, leaving: readonly UserMetricGroupMember[]) {
  return {
    mainCanonicalName: `group:${group.id}`,
    partCanonicalNames: leaving.map(({ groupId }) => `group:${groupId}`),
  }
}

/** Home is the trend that was made for the concept, whatever its id. */
function moveHome(
  snapshot: Snapshot,
  member: UserMetricGroupMember,
  now: string,
): UserMetricGroupMember {
  const { conceptId } = member
  const home = findRow(snapshot.groups, 'primaryConceptId', conceptId)
  if (!home && findRow(snapshot.groups, 'id', conceptId)) {
    throw new Error('INVALID_USER_METRIC_GROUP_PRIMARY')
  }
  return revise(member, { groupId: home?.id ?? conceptId, joinedAt: now }, now)
}

/** What joins trends by what they measure deletes those that it empties. */
function openMissingHomes(
  snapshot: Snapshot,
  members: readonly UserMetricGroupMember[],
  now: string,
): UserMetricGroup[] {
  return members
    .filter(({ groupId }) => !findRow(snapshot.groups, 'id', groupId))
    .flatMap(({ conceptId }) => findRows(snapshot.concepts, 'id', conceptId))
    .map((concept) => describeNewTrend(concept, now).group)
}

/**
 * Puts back what the joining changed, where nothing else has changed it since: the joining raised the
 * revision of each row by one.
 */
function undoGrouping(
  snapshot: Snapshot,
  group: UserMetricGroup,
  grouping: UserMetricOperation,
  now: string,
  newId: () => string,
): UserMetricChangeSet {
  const { payload } = grouping
  const members = findRows(snapshot.groupMembers, 'groupId', group.id)
    .filter(({ conceptId }) => conceptId !== group.primaryConceptId)
    .map((member) => moveBack(snapshot, member, payload, now))
  const after = snapshotAfter(snapshot, { groupMembers: members })
  const leaving = activeGroupSeries(snapshot, group.id).filter(
    ({ conceptId }) => conceptId !== group.primaryConceptId,
  )
  const undo = journalOperation(
    'ungroup',
    {
      sourceConceptId: payload.sourceConceptId,
      targetConceptId: payload.targetConceptId,
      groupBefore: payload.groupBefore,
      groupMemberBefore: payload.groupMemberBefore,
      groupSeriesLinkBefore: payload.groupSeriesLinkBefore,
      // What was in the trend before leaves it too, and nothing may join it again by itself.
      movedMetricIds: [...new Set([...payload.movedMetricIds, ...idsOf(leaving)])],
    },
    now,
    newId,
  )
  return {
    groups: [...restoreName(group, payload, now), ...openMissingHomes(snapshot, members, now)],
    groupMembers: members,
    favoriteShare: shareStar(group, members),
    groupSeriesLinks: findRows(snapshot.groupSeriesLinks, 'groupId', group.id).flatMap((link) =>
      restoreLane(after, link, payload, now),
    ),
    operations: [{ ...grouping, status: 'undone', undoneAt: now }, undo],
  }
}

function restoreName(
  group: UserMetricGroup,
  { groupBefore }: UserMetricOperationPayload,
  now: string,
): UserMetricGroup[] {
  const before = groupBefore.find(({ id }) => id === group.id)
  if (!before || group.revision > before.revision + 1) return []
  const { displayName, normalizedName } = before
  return [revise(group, { displayName, normalizedName }, now)]
}

function moveBack(
  snapshot: Snapshot,
  member: UserMetricGroupMember,
  { groupMemberBefore }: UserMetricOperationPayload,
  now: string,
): UserMetricGroupMember {
  const before = groupMemberBefore.find(({ conceptId }) => conceptId === member.conceptId)
  const canReturn =
    before &&
    member.revision <= before.revision + 1 &&
    findRow(snapshot.groups, 'id', before.groupId)
  if (!canReturn) return moveHome(snapshot, member, now)
  return revise(member, { groupId: before.groupId, joinedAt: before.joinedAt }, now)
}

/** A series goes with its concept, and gets a lane of its own when the one it had is elsewhere now. */
function restoreLane(
  after: Snapshot,
  link: UserMetricGroupSeriesLink,
  { groupSeriesLinkBefore, movedMetricIds, mergePairs }: UserMetricOperationPayload,
  now: string,
): UserMetricGroupSeriesLink[] {
  const metric = findRow(after.metrics, 'id', link.metricId)
  const trendId = metric && findTrendId(after, metric.id)
  if (!trendId) return []
  const before = groupSeriesLinkBefore.find(({ metricId }) => metricId === metric.id)
  // Of the series that were in the trend, the joining drew only those anew whose lane was taken over.
  const wasRedrawn =
    movedMetricIds.includes(metric.id) ||
    mergePairs.some(({ absorbedMetricId }) => absorbedMetricId === before?.anchorMetricId)
  const lane = before && wasRedrawn && link.revision <= before.revision + 1 ? before : link
  if (lane.groupId !== trendId || findTrendId(after, lane.anchorMetricId) !== trendId) {
    return [linkSeries(after, metric, metric, trendId, now)]
  }
  return lane === link ? [] : [{ ...lane, revision: link.revision + 1, updatedAt: now }]
}

function findTrendId(snapshot: Snapshot, metricId: string) {
  const metric = findRow(snapshot.metrics, 'id', metricId)
  return metric && findRow(snapshot.groupMembers, 'conceptId', metric.conceptId)?.groupId
}

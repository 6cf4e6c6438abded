import { findRows, idsOf } from '@/store/row-look-up'
import {
  revise,
  type UserMetricFavoriteRemap,
  type UserMetricPlan,
} from '@/user-metrics/change-set'
import {
  checkGroupingLane,
  type ConceptGroupingPlan,
  type GroupingSides,
  planGrouping,
  resolveGroupingSides,
} from '@/user-metrics/changes/concept-grouping'
import { findGroupLanes } from '@/user-metrics/changes/grouping-selection'
import { chosenName } from '@/user-metrics/changes/renaming'
import { linkSeries } from '@/user-metrics/changes/series-links'
import { journalOperation } from '@/user-metrics/operation-payload'
import type {
  MetricMergePair,
  UserMetric,
  UserMetricGroup,
  UserMetricOperation,
  UserMetricRepositorySnapshot,
} from '@/user-metrics/records'
import {
  activeGroupSeries,
  assertMetricsCanBeGrouped,
  groupConceptIds,
  requireMetric,
  unitConversionSnapshot,
} from '@/user-metrics/snapshot-queries'
import type { TrendFavorite } from '@/user-metrics/trend-favorite-list'

/** Each trend is named by its own id, or by that of a concept or series in it. */
export interface UserMetricGroupingRequest {
  /** The trend that stays. */
  primaryGroupId: string
  /** The trend that joins it. */
  incomingGroupId: string
  displayName: string
  /** The stars as the person sees them now. Without them, stars stay on the trends as they were. */
  favoriteSnapshot?: readonly TrendFavorite[]
}

export interface UserMetricGroupingResult {
  operation: UserMetricOperation
  plan: ConceptGroupingPlan
  /** The joined trend. */
  targetConceptId: string
}

/**
 * Joins one trend to another by moving its concepts there. Every series and result stays as it is, so
 * that dissolving the trend gives back exactly what there was.
 */
export function groupUserMetricConcepts(
  request: UserMetricGroupingRequest,
): UserMetricPlan<UserMetricGroupingResult> {
  return (snapshot, now, newId) => {
    const sides = resolveGroupingSides(snapshot, request.incomingGroupId, request.primaryGroupId)
    const { incoming, primary } = sides
    assertMetricsCanBeGrouped(snapshot, [...primary.series, ...incoming.series])
    const plan = planGrouping(snapshot, sides)
    const names = chosenName(request.displayName)
    const group = primary.primaryGroup
    if (!groupConceptIds(snapshot, group.id).includes(group.primaryConceptId)) {
      throw new Error('USER_METRIC_GROUP_PRIMARY_MEMBER_REQUIRED')
    }

    const absorbedGroups = [...primary.groups, ...incoming.groups].filter((one) => one !== group)
    const members = absorbedGroups.flatMap(({ id }) =>
      findRows(snapshot.groupMembers, 'groupId', id),
    )
    const series = absorbedGroups.flatMap(({ id }) => activeGroupSeries(snapshot, id))
    const lanes = findNewLanes(snapshot, group, series, plan.mergePairs)
    const operation = journalOperation(
      'group',
      {
        sourceConceptId: incoming.primaryGroup.primaryConceptId,
        targetConceptId: group.primaryConceptId,
        groupBefore: [group, ...absorbedGroups],
        groupMemberBefore: members,
        groupSeriesLinkBefore: [group, ...absorbedGroups].flatMap(({ id }) =>
          findRows(snapshot.groupSeriesLinks, 'groupId', id),
        ),
        mergePairs: plan.mergePairs,
        movedMetricIds: idsOf(series),
        unitConversions: lanes.flatMap(
          ({ metric, anchor }) => unitConversionSnapshot(snapshot, metric, anchor) ?? [],
        ),
      },
      now,
      newId,
    )
    return {
      result: { operation, plan, targetConceptId: group.id },
      changes: {
        groups: [revise(group, names, now)],
        groupMembers: members.map((member) =>
          revise(member, { groupId: group.id, joinedAt: now }, now),
        ),
        groupSeriesLinks: lanes.map(({ metric, anchor }) =>
          linkSeries(snapshot, metric, anchor, group.id, now),
        ),
        operations: [operation],
        favoriteRemap: handOnStars(request, sides),
      },
    }
  }
}

/**
 * The lanes of the series that join, and of those in the trend that lose theirs: a laboratory's series takes
 * over the lane of typed-in values, and everything that was drawn on it.
 */
function findNewLanes(
  snapshot: UserMetricRepositorySnapshot,
  group: UserMetricGroup,
  joining: readonly UserMetric[],
  mergePairs: readonly MetricMergePair[],
): { metric: UserMetric; anchor: UserMetric }[] {
  const followPairs = (lane: UserMetric): UserMetric => {
    const pair = mergePairs.find(({ absorbedMetricId }) => absorbedMetricId === lane.id)
    return pair ? followPairs(requireMetric(snapshot, pair.survivorMetricId)) : lane
  }
  const lostLanes = [...findGroupLanes(snapshot, group.id)].filter(
    ([, lane]) => followPairs(lane) !== lane,
  )
  const newLanes = joining.map((metric) => [metric, metric] as const)

  return [...lostLanes, ...newLanes].map(([metric, former]) => {
    const lane = followPairs(former)
    const fits = checkGroupingLane(snapshot, metric, lane).compatible
    return { metric, anchor: fits ? lane : metric }
  })
}

function handOnStars(
  { primaryGroupId, incomingGroupId, favoriteSnapshot }: UserMetricGroupingRequest,
  { primary, incoming }: GroupingSides,
): UserMetricFavoriteRemap | undefined {
  if (!favoriteSnapshot) return undefined
  const groupIds = idsOf([...primary.groups, ...incoming.groups])
  return {
    oldCanonicalNames: [primaryGroupId, incomingGroupId, ...groupIds].map((id) => `group:${id}`),
    mainCanonicalName: `group:${primary.primaryGroup.id}`,
    legacyFavorites: favoriteSnapshot,
  }
}

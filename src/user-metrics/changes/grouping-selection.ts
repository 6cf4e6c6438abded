import { compareIds, compareTexts } from '@/indicators/collation'
import { coreDomainGroupId } from '@/indicators/stable-trend-keys'
import { normalizeUserMetricText } from '@/indicators/user-metric-text'
import { findRow, findRows, idsOf } from '@/store/row-look-up'
import { ownConceptId } from '@/user-metrics/derived-ids'
import type {
  UserMetric,
  UserMetricConcept,
  UserMetricGroup,
  UserMetricRepositorySnapshot,
} from '@/user-metrics/records'
import {
  activeGroupSeries,
  countUserMetricRecords,
  groupConceptIds,
  metricAliases,
  requireGroup,
  requireMetric,
  resolveActiveMetricId,
} from '@/user-metrics/snapshot-queries'
import { findCommonDomain, sharedSourceIndicatorIds } from '@/user-metrics/trend-projects'

type Snapshot = UserMetricRepositorySnapshot

/** A trend that can be joined with another: a stored one, or several that are shown as one. */
export interface GroupingSelection {
  /** The trend's name, under the id that it is shown by. */
  concept: UserMetricConcept
  primaryGroup: UserMetricGroup
  /** The stored trends behind it, the primary one first. */
  groups: readonly UserMetricGroup[]
  memberConceptIds: readonly string[]
  /** The active ones. */
  series: readonly UserMetric[]
}

/** A trend as it is offered to be joined with another. */
export interface UserMetricConceptGroupingOption {
  groupId: string
  groupIds: readonly string[]
  primaryConceptId: string
  memberConceptIds: readonly string[]
  concept: UserMetricConcept
  series: readonly UserMetric[]
  recordCount: number
  /** Other names under which its results were printed. */
  aliases: readonly string[]
}

/** Finds the trend that is meant by its own id, or by that of a concept or series in it. */
export function resolveGroupingSelection(snapshot: Snapshot, id: string): GroupingSelection {
  const group = findStoredTrend(snapshot, id)
  const selection = group ? selectGroup(snapshot, group) : selectCoreDomain(snapshot, id)
  if (selection.series.length === 0) throw new Error('USER_METRIC_CONCEPT_EMPTY')
  return selection
}

/** A trend that was joined to another is empty: its concept leads to where its series are now. */
export function findStoredTrend(
  snapshot: Pick<Snapshot, 'groups' | 'groupMembers' | 'metrics'>,
  id: string,
): UserMetricGroup | undefined {
  const group = findRow(snapshot.groups, 'id', id)
  if (group && activeGroupSeries(snapshot, group.id).length > 0) return group
  const metricId = resolveActiveMetricId(snapshot, id)
  const conceptId =
    group?.primaryConceptId ?? (metricId ? requireMetric(snapshot, metricId).conceptId : id)
  const member = findRow(snapshot.groupMembers, 'conceptId', conceptId)
  return member && findRow(snapshot.groups, 'id', member.groupId)
}

function selectGroup(snapshot: Snapshot, group: UserMetricGroup): GroupingSelection {
  const { primaryConceptId: _, knowledgeProjectKey: __, ...concept } = group
  return {
    concept,
    primaryGroup: group,
    groups: [group],
    memberConceptIds: groupConceptIds(snapshot, group.id),
    series: activeGroupSeries(snapshot, group.id),
  }
}

/** The list of trends shows concepts that are each alone, but about one indicator, as one trend. */
function selectCoreDomain(snapshot: Snapshot, id: string): GroupingSelection {
  const active = findRows(snapshot.metrics, 'state', 'active')
  const isOfDomain = (metric: UserMetric) => {
    const domain = findCommonDomain(snapshot, [metric])
    return domain !== null && coreDomainGroupId(domain) === id
  }
  const series = active.filter(isOfDomain).filter((metric) => {
    // Results that were moved into a trend about something else are shown there alone.
    const first = active.find((one) => ownConceptId(one.id) === metric.conceptId)
    return (
      !first || isOfDomain(first) || sharedSourceIndicatorIds(snapshot, first, metric).length > 0
    )
  })
  const memberConceptIds = [...new Set(series.map(({ conceptId }) => conceptId))]
  const areShownAsOne =
    memberConceptIds.length > 1 &&
    memberConceptIds.every((conceptId) => isAloneAtHome(snapshot, conceptId))
  if (!areShownAsOne) throw new Error('USER_METRIC_GROUP_NOT_FOUND')

  const lead = findLeadSeries(snapshot, series)
  const primaryGroup = requireGroup(snapshot, lead.conceptId)
  const otherIds = memberConceptIds.filter((conceptId) => conceptId !== lead.conceptId)
  const groups = [primaryGroup, ...otherIds.map((conceptId) => requireGroup(snapshot, conceptId))]
  return {
    concept: {
      id,
      displayName: lead.displayName,
      normalizedName: normalizeUserMetricText(lead.displayName),
      revision: Math.max(...groups.map(({ revision }) => revision)),
      createdAt: groups.map(({ createdAt }) => createdAt).sort(compareTexts)[0]!,
      updatedAt: groups
        .map(({ updatedAt }) => updatedAt)
        .sort(compareTexts)
        .at(-1)!,
    },
    primaryGroup,
    groups,
    memberConceptIds,
    series,
  }
}

function isAloneAtHome(snapshot: Snapshot, conceptId: string) {
  const group = findRow(snapshot.groups, 'id', conceptId)
  const [member, ...others] = groupConceptIds(snapshot, conceptId)
  return group?.primaryConceptId === conceptId && member === conceptId && others.length === 0
}

/** The series of the indicator itself, or else the one with most records. */
function findLeadSeries(snapshot: Snapshot, series: readonly UserMetric[]): UserMetric {
  const ofIndicator = series.find(({ id }) =>
    findRows(snapshot.sources, 'metricId', id).some((one) => one.sourceKind === 'core_indicator'),
  )
  if (ofIndicator) return ofIndicator
  const counts = countUserMetricRecords(snapshot)
  const isNumeric = (metric: UserMetric) => Number(metric.valueKind === 'numeric')
  const [largest] = [...series].sort(
    (a, b) =>
      (counts[b.id] ?? 0) - (counts[a.id] ?? 0) ||
      isNumeric(b) - isNumeric(a) ||
      compareIds(a.id, b.id),
  )
  return largest!
}

/** The series on whose lanes those of the trend are drawn. */
export function activeGroupAnchors(snapshot: Snapshot, groupId: string): UserMetric[] {
  return [...new Set(findGroupLanes(snapshot, groupId).values())]
}

/** By each series of the trend the one on whose lane it is drawn. */
export function findGroupLanes(
  snapshot: Snapshot,
  groupId: string,
): ReadonlyMap<UserMetric, UserMetric> {
  const series = activeGroupSeries(snapshot, groupId)
  const links = findRows(snapshot.groupSeriesLinks, 'groupId', groupId)
  return new Map(
    series.map((metric) => {
      const link = findRow(links, 'metricId', metric.id)
      // After changes on two phones a series may stand in another trend than its lane does.
      return [metric, series.find(({ id }) => id === link?.anchorMetricId) ?? metric]
    }),
  )
}

/** Null for a trend that shows nothing, as after it was joined to another. */
export function conceptGroupingOption(
  snapshot: Snapshot,
  group: UserMetricGroup,
  recordCounts: Readonly<Record<string, number>>,
): UserMetricConceptGroupingOption | null {
  const selection = selectGroup(snapshot, group)
  return selection.series.length > 0 ? describeOption(snapshot, selection, recordCounts) : null
}

/** The trend that an id means, as it is offered to be joined with another. */
export function resolveGroupingOption(snapshot: Snapshot, id: string) {
  const selection = resolveGroupingSelection(snapshot, id)
  return describeOption(snapshot, selection, countUserMetricRecords(snapshot))
}

function describeOption(
  snapshot: Snapshot,
  selection: GroupingSelection,
  recordCounts: Readonly<Record<string, number>>,
): UserMetricConceptGroupingOption {
  const { concept, primaryGroup, groups, memberConceptIds, series } = selection
  return {
    groupId: concept.id,
    groupIds: idsOf(groups),
    primaryConceptId: primaryGroup.primaryConceptId,
    memberConceptIds,
    concept,
    series,
    recordCount: series.reduce((sum, { id }) => sum + (recordCounts[id] ?? 0), 0),
    aliases:
      groups.length > 1
        ? [...new Set(series.flatMap((metric) => [...metricAliases(snapshot, metric)]))]
        : otherPrintedNames(snapshot, series),
  }
}

function otherPrintedNames(snapshot: Snapshot, series: readonly UserMetric[]) {
  const ownNames = series.map(({ displayName }) => normalizeUserMetricText(displayName))
  const names = series
    .flatMap(({ id }) => findRows(snapshot.memberships, 'metricId', id))
    .flatMap(({ id }) => findRows(snapshot.printedNames, 'membershipId', id))
    .map(({ rawName }) => rawName.trim())
  return [...new Set(names)].filter(
    (name) => name && !ownNames.includes(normalizeUserMetricText(name)),
  )
}

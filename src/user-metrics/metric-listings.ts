import { compareNames } from '@/indicators/collation'
import {
  type ConceptGroupingPlan,
  planGroupingsInto,
} from '@/user-metrics/changes/concept-grouping'
import {
  conceptGroupingOption,
  resolveGroupingOption,
  resolveGroupingSelection,
  type UserMetricConceptGroupingOption,
} from '@/user-metrics/changes/grouping-selection'
import type { UserMetricRepositorySnapshot } from '@/user-metrics/records'
import { loadUserMetricRepositorySnapshot } from '@/user-metrics/repository'
import { countUserMetricRecords, requireGroup } from '@/user-metrics/snapshot-queries'

/** The trend that is meant by its own id, or by that of a concept or series in it. */
export async function getUserMetricConceptGroupingOption(id: string) {
  return resolveGroupingOption(await loadUserMetricRepositorySnapshot(), id)
}

/** The stored trends that show something, by name. */
export async function listUserMetricConceptGroupingOptions(): Promise<
  UserMetricConceptGroupingOption[]
> {
  return describeTrends(await loadUserMetricRepositorySnapshot()).sort(compareTrends)
}

/** A trend that could be joined to another, and what would come of it. */
export interface UserMetricConceptGroupingCandidate extends UserMetricConceptGroupingOption {
  plan: ConceptGroupingPlan
  /** More than the person's word speaks for the two being the same. */
  recommended: boolean
}

export async function listUserMetricConceptGroupingCandidates(
  groupId: string,
): Promise<UserMetricConceptGroupingCandidate[]> {
  const snapshot = await loadUserMetricRepositorySnapshot()
  requireGroup(snapshot, groupId)
  const planJoining = planGroupingsInto(snapshot, resolveGroupingSelection(snapshot, groupId))
  return describeTrends(snapshot)
    .filter((option) => option.groupId !== groupId)
    .map((option) => {
      const plan = planJoining(resolveGroupingSelection(snapshot, option.groupId))
      return { ...option, plan, recommended: plan.identityEvidence !== 'manual_confirmation' }
    })
    .sort((a, b) => Number(b.recommended) - Number(a.recommended) || compareTrends(a, b))
}

function describeTrends(snapshot: UserMetricRepositorySnapshot) {
  const recordCounts = countUserMetricRecords(snapshot)
  return snapshot.groups.flatMap(
    (group) => conceptGroupingOption(snapshot, group, recordCounts) ?? [],
  )
}

function compareTrends(
  { concept: a }: UserMetricConceptGroupingOption,
  { concept: b }: UserMetricConceptGroupingOption,
) {
  return compareNames(a.displayName, b.displayName)
}

import { withoutTrendPrefix } from '@/metrics/manage/managed-trend'
import {
  type ConceptGroupingPlan,
  planGroupingFromSnapshot,
} from '@/user-metrics/changes/concept-grouping'
import {
  resolveGroupingOption,
  type UserMetricConceptGroupingOption,
} from '@/user-metrics/changes/grouping-selection'
import { loadUserMetricRepositorySnapshot } from '@/user-metrics/repository'

/** Why two trends can't be joined now, or why nothing needs to be said about it. */
export type MetricMergeIssue =
  | 'cancelled'
  | 'alreadyTogether'
  | 'protected'
  | 'unavailable'
  | 'retry'

/** Two trends and what comes of joining them. */
export interface MetricMergePreview {
  /** The trend that stays. */
  source: UserMetricConceptGroupingOption
  /** The trend that joins it. */
  selected: UserMetricConceptGroupingOption & { plan: ConceptGroupingPlan }
}

const ISSUES: ReadonlyMap<string, MetricMergeIssue> = new Map([
  ['MERGE_PREVIEW_CANCELLED', 'cancelled'],
  ['LOCAL_DB_ACCOUNT_CHANGED', 'cancelled'],
  ['USER_METRIC_GROUP_SAME_TARGET', 'alreadyTogether'],
  ['USER_METRIC_CORE_GROUP_PROTECTED', 'protected'],
  ['SPECIMEN_CONFLICT', 'protected'],
  ['MERGE_PAIR_REQUIRED', 'unavailable'],
  ['USER_METRIC_GROUP_NOT_FOUND', 'unavailable'],
  ['USER_METRIC_CONCEPT_NOT_FOUND', 'unavailable'],
  ['USER_METRIC_CONCEPT_EMPTY', 'unavailable'],
  ['USER_METRIC_NOT_FOUND', 'unavailable'],
  ['USER_METRIC_NOT_ACTIVE', 'unavailable'],
])

export function classifyMetricMergeIssue(failure: unknown): MetricMergeIssue {
  return ISSUES.get(failure instanceof Error ? failure.message : '') ?? 'retry'
}

const RETRY_PAUSE_MS = 300

/**
 * What can't be read is tried a second time before the person hears of it. `assertActive` throws when nobody waits
 * for the preview any more.
 */
export async function loadMetricMergePreview(
  primaryName: string | undefined,
  incomingName: string | undefined,
  assertActive: () => void,
  loadSnapshot = loadUserMetricRepositorySnapshot,
): Promise<MetricMergePreview> {
  assertActive()
  if (!primaryName || !incomingName) throw new Error('MERGE_PAIR_REQUIRED')
  const [primaryId, incomingId] = [primaryName, incomingName].map(withoutTrendPrefix) as [
    string,
    string,
  ]
  async function attempt(): Promise<MetricMergePreview> {
    // All that is shown comes from one reading, which takes its time in a long record.
    const snapshot = await loadSnapshot()
    assertActive()
    const source = resolveGroupingOption(snapshot, primaryId)
    const incoming = resolveGroupingOption(snapshot, incomingId)
    const plan = planGroupingFromSnapshot(snapshot, incoming.groupId, source.groupId)
    if (plan.blockedCode) throw new Error(plan.blockedCode)
    return { source, selected: { ...incoming, plan } }
  }
  for (let isLast = false; ; isLast = true) {
    try {
      return await attempt()
    } catch (failure) {
      assertActive()
      if (isLast || classifyMetricMergeIssue(failure) !== 'retry') throw failure
    }
    await new Promise((resolve) => setTimeout(resolve, RETRY_PAUSE_MS))
    assertActive()
  }
}

import { withoutTrendPrefix } from '@/metrics/manage/managed-trend'
import type { ConceptGroupingPlan } from '@/user-metrics/changes/concept-grouping'
import type { UserMetricConceptGroupingOption } from '@/user-metrics/changes/grouping-selection'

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

interface PreviewSteps {
  getOption: (id: string) => Promise<UserMetricConceptGroupingOption>
  plan: (primaryGroupId: string, incomingGroupId: string) => Promise<ConceptGroupingPlan>
  /** Throws when nobody waits for the preview any more. */
  assertActive: () => void
}

const RETRY_PAUSE_MS = 300

/** What can't be read is tried a second time before the person hears of it. */
export async function loadMetricMergePreview(
  primaryName: string | undefined,
  incomingName: string | undefined,
  { getOption, plan, assertActive }: PreviewSteps,
): Promise<MetricMergePreview> {
  assertActive()
  if (!primaryName || !incomingName) throw new Error('MERGE_PAIR_REQUIRED')

  async function attempt(names: readonly [string, string]) {
    const [source, incoming] = await Promise.all([getOption(names[0]), getOption(names[1])])
    assertActive()
    const grouping = await plan(source.groupId, incoming.groupId)
    assertActive()
    if (grouping.blockedCode) throw new Error(grouping.blockedCode)
    return { source, selected: { ...incoming, plan: grouping } }
  }

  const names = [withoutTrendPrefix(primaryName), withoutTrendPrefix(incomingName)] as const
  try {
    return await attempt(names)
  } catch (failure) {
    assertActive()
    if (classifyMetricMergeIssue(failure) !== 'retry') throw failure
  }
  await new Promise((resolve) => setTimeout(resolve, RETRY_PAUSE_MS))
  assertActive()
  try {
    return await attempt(names)
  } catch (failure) {
    assertActive()
    throw failure
  }
}

import { parseStoredJson } from '@/store/stored-json'
import type {
  UserMetric,
  UserMetricBefore,
  UserMetricMembership,
  UserMetricMembershipBefore,
  UserMetricOperation,
  UserMetricOperationPayload,
  UserMetricOperationType,
} from '@/user-metrics/records'

/** The order of the members is that of the stored text. */
export const emptyPayload: UserMetricOperationPayload = {
  sourceConceptId: null,
  targetConceptId: null,
  membershipIds: [],
  manualEntryIds: [],
  ruleIds: [],
  sourceIds: [],
  sourceBefore: null,
  targetBefore: null,
  unitConversions: [],
  conceptBefore: [],
  metricBefore: [],
  groupBefore: [],
  groupMemberBefore: [],
  groupSeriesLinkBefore: [],
  sourceMetricLinksBefore: [],
  ruleMetricLinksBefore: [],
  mergePairs: [],
  movedMetricIds: [],
  manualEntryMoves: [],
  membershipBefore: [],
}

export function operationPayload(
  known: Partial<UserMetricOperationPayload>,
): UserMetricOperationPayload {
  return { ...emptyPayload, ...known }
}

/** What the journal keeps of a change that is made now. */
export function journalOperation(
  type: UserMetricOperationType,
  known: Partial<UserMetricOperationPayload>,
  now: string,
  newId: () => string,
): UserMetricOperation {
  return {
    id: `operation-${newId()}`,
    type,
    sourceMetricId: null,
    targetMetricId: null,
    payload: operationPayload(known),
    status: 'applied',
    createdAt: now,
    undoneAt: null,
  }
}

/**
 * Reads what the journal keeps. Members that this version does not know stay as they are, because an undo
 * writes the payload back.
 */
export function parsePayload(text: string): UserMetricOperationPayload {
  const stored = parseStoredJson(text)
  if (typeof stored !== 'object' || !stored) return emptyPayload
  const payload: Record<string, unknown> = { ...emptyPayload, ...stored }
  for (const [member, empty] of Object.entries(emptyPayload)) {
    if (Array.isArray(empty) && !Array.isArray(payload[member])) payload[member] = empty
  }
  // Nobody but this app writes these texts; only their lists are read without looking first.
  return payload as unknown as UserMetricOperationPayload
}

export function metricBefore(metric: UserMetric): UserMetricBefore {
  return {
    displayName: metric.displayName,
    normalizedName: metric.normalizedName,
    originKind: metric.originKind,
    referenceLow: metric.referenceLow,
    referenceHigh: metric.referenceHigh,
    specimenFamily: metric.specimenFamily,
    methodKeys: metric.methodKeys,
    linkedIndicatorId: metric.linkedIndicatorId,
    state: metric.state,
    mergedIntoId: metric.mergedIntoId,
    revision: metric.revision,
  }
}

export function membershipBefore(membership: UserMetricMembership): UserMetricMembershipBefore {
  const { id, metricId, assignedBy, ruleId, operationId, needsReview } = membership
  return { id, metricId, assignedBy, ruleId, operationId, needsReview }
}

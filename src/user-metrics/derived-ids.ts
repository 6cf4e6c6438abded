import { stableUserMetricHash } from '@/indicators/user-metric-hash'
import type { UserMetricMembership, UserMetricSource } from '@/user-metrics/records'

// Every device works out these rows for itself. Ids made of what they say let them meet as one.

/** The series of an indicator's results in one context, which is their specimen, kind, unit and method. */
export function coreSeriesId(
  { indicatorKey, indicatorId }: { indicatorKey: string | null; indicatorId?: string | null },
  contextKey: string,
) {
  const identity = indicatorKey ? `key:${indicatorKey}` : `legacy:${indicatorId ?? 'unknown'}`
  return `um-core-${stableUserMetricHash(`${identity}|${contextKey}`)}`
}

export function conceptSeriesId(labConceptId: string) {
  return `um-concept-${stableUserMetricHash(labConceptId)}`
}

export function sourceRowId({
  sourceKind,
  sourceId,
  contextKey,
}: Pick<UserMetricSource, 'sourceKind' | 'sourceId' | 'contextKey'>) {
  return `um-source-${stableUserMetricHash(`${sourceKind}|${sourceId}|${contextKey}`)}`
}

export function membershipRowId({
  sourceKind,
  sourceObservationId,
}: Pick<UserMetricMembership, 'sourceKind' | 'sourceObservationId'>) {
  return `um-member-${stableUserMetricHash(`${sourceKind}|${sourceObservationId}`)}`
}

export function aliasRuleId(labConceptAliasId: string) {
  return `um-rule-${stableUserMetricHash(labConceptAliasId)}`
}

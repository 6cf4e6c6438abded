import { stableUserMetricHash } from '@/indicators/user-metric-hash'
import type {
  UserMetricConcept,
  UserMetricMembership,
  UserMetricSource,
} from '@/user-metrics/records'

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

/** The concept that a series begins. It may be moved to another one later. */
export const ownConceptId = (seriesId: string) => `concept-${seriesId}`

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

/** The trend that the person has named for one line of a report. */
export function ownTrendId(trendOfLineId: string, name: string) {
  return `${trendOfLineId}:${stableUserMetricHash(name)}`
}

/** Whether the concept began such a trend. It keeps its name, whatever the trend is called later. */
export function beganOwnTrend({ id, displayName }: Pick<UserMetricConcept, 'id' | 'displayName'>) {
  return id.startsWith('concept-local-project:') && id.endsWith(ownTrendId('', displayName))
}

/** Whether it was this line for which the person named the trend. */
export function wasBegunByLine({ id }: Pick<UserMetricConcept, 'id'>, line: { id: string }) {
  return id.includes(`:${line.id}:`)
}

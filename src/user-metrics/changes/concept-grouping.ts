import {
  checkUserConfirmedMetricLaneCompatibility,
  type LaneConflict,
  type LocalMetricCompatibility,
} from '@/indicators/lane-compatibility'
import { normalizeUserMetricText } from '@/indicators/user-metric-text'
import {
  activeGroupAnchors,
  type GroupingSelection,
  resolveGroupingSelection,
} from '@/user-metrics/changes/grouping-selection'
import type {
  MetricMergePair,
  UserMetric,
  UserMetricRepositorySnapshot,
} from '@/user-metrics/records'
import {
  groupingConversionDomains,
  isMetricMergeProtected,
  metricIdentityAliases,
  metricIndicatorDomains,
} from '@/user-metrics/snapshot-queries'

type Snapshot = UserMetricRepositorySnapshot

/** What comes of joining one trend, the source, to another, the target. */
export interface ConceptGroupingPlan {
  sourceConceptId: string
  targetConceptId: string
  blockedCode: 'USER_METRIC_CORE_GROUP_PROTECTED' | null
  /** What speaks for the two being the same, besides the person. */
  identityEvidence: 'shared_indicator' | 'shared_alias' | 'manual_confirmation'
  /** The absorbed series is drawn on the lane of the survivor. */
  mergePairs: readonly MetricMergePair[]
  /** Incoming series that get a lane of their own. */
  separateSeries: readonly { metricId: string; reason: SeparateReason }[]
}

type SeparateReason = LaneConflict | 'AMBIGUOUS_PAIR' | 'NO_MATCHING_SERIES'

/** The two trends that are to become one. */
export interface GroupingSides {
  incoming: GroupingSelection
  primary: GroupingSelection
}

export function planGroupingFromSnapshot(
  snapshot: Snapshot,
  incomingId: string,
  primaryId: string,
): ConceptGroupingPlan {
  return planGrouping(snapshot, resolveGroupingSides(snapshot, incomingId, primaryId))
}

export function resolveGroupingSides(
  snapshot: Snapshot,
  incomingId: string,
  primaryId: string,
): GroupingSides {
  if (incomingId === primaryId) throw new Error('USER_METRIC_GROUP_SAME_TARGET')
  return {
    incoming: resolveGroupingSelection(snapshot, incomingId),
    primary: resolveGroupingSelection(snapshot, primaryId),
  }
}

/** A plan that is blocked is complete all the same, so that it can be shown. */
export function planGrouping(
  snapshot: Snapshot,
  { incoming, primary }: GroupingSides,
): ConceptGroupingPlan {
  return planGroupingsInto(snapshot, primary)(incoming)
}

/** The same for one trend after the other that could be joined to the primary one. */
export function planGroupingsInto(
  snapshot: Snapshot,
  primary: GroupingSelection,
): (incoming: GroupingSelection) => ConceptGroupingPlan {
  const anchors = primary.groups.flatMap(({ id }) => activeGroupAnchors(snapshot, id))
  if (anchors.length === 0) throw new Error('USER_METRIC_CONCEPT_EMPTY')
  const areProtected = (series: readonly UserMetric[]) =>
    series.some((metric) => isMetricMergeProtected(snapshot, metric))
  const isPrimaryProtected = areProtected(primary.series)
  const findIdentityEvidence = compareIdentity(snapshot, anchors)

  return (incoming) => {
    if (incoming.groups.some((group) => primary.groups.includes(group))) {
      throw new Error('USER_METRIC_GROUP_SAME_TARGET')
    }
    const isProtected = isPrimaryProtected || areProtected(incoming.series)
    return {
      sourceConceptId: incoming.concept.id,
      targetConceptId: primary.concept.id,
      blockedCode: isProtected ? 'USER_METRIC_CORE_GROUP_PROTECTED' : null,
      identityEvidence: findIdentityEvidence(incoming.series),
      ...pairSeries(incoming.series, anchors, (absorbed, survivor) =>
        checkGroupingLane(snapshot, absorbed, survivor),
      ),
    }
  }
}

/** Whether a series may be drawn on the lane of another in the same trend. */
export function checkGroupingLane(snapshot: Snapshot, metric: UserMetric, lane: UserMetric) {
  const domains = groupingConversionDomains(snapshot, metric, lane)
  return checkUserConfirmedMetricLaneCompatibility(metric, lane, snapshot.conversions, domains)
}

function compareIdentity(snapshot: Snapshot, anchors: readonly UserMetric[]) {
  type TextsOf = (snapshot: Snapshot, metric: UserMetric) => Iterable<string>
  const collect = (series: readonly UserMetric[], textsOf: TextsOf) =>
    series.flatMap((metric) => [...textsOf(snapshot, metric)].map(normalizeUserMetricText))
  const indicators = new Set(collect(anchors, metricIndicatorDomains))
  const aliases = new Set(collect(anchors, metricIdentityAliases))

  return (incoming: readonly UserMetric[]): ConceptGroupingPlan['identityEvidence'] => {
    if (collect(incoming, metricIndicatorDomains).some((id) => indicators.has(id)))
      return 'shared_indicator'
    const sharesAlias = collect(incoming, metricIdentityAliases).some((name) => aliases.has(name))
    return sharesAlias ? 'shared_alias' : 'manual_confirmation'
  }
}

/** Finds for each incoming series the one anchor that it fits. Where there is a choice, none is made. */
export function pairSeries(
  incoming: readonly UserMetric[],
  anchors: readonly UserMetric[],
  checkLane: (absorbed: UserMetric, survivor: UserMetric) => LocalMetricCompatibility,
): Pick<ConceptGroupingPlan, 'mergePairs' | 'separateSeries'> {
  const matches = incoming.map((metric) => {
    const checks = anchors.map((anchor) => {
      // Typed-in values are drawn on the lane of a laboratory's, never the other way round.
      const isAbsorbing = metric.originKind === 'lab' && anchor.originKind === 'manual'
      const [absorbed, survivor] = isAbsorbing ? [anchor, metric] : [metric, anchor]
      const pair = { absorbedMetricId: absorbed.id, survivorMetricId: survivor.id }
      return { pair, ...checkLane(absorbed, survivor) }
    })
    return {
      metricId: metric.id,
      fits: checks.filter(({ compatible }) => compatible).map(({ pair }) => pair),
      conflict: checks.find(({ code }) => code)?.code,
    }
  })
  const candidates = matches.flatMap(({ fits }) => (fits.length === 1 ? fits : []))
  // An anchor that several incoming series would absorb goes to none of them.
  const mergePairs = candidates.filter(
    (pair) =>
      !candidates.some(
        (other) => other !== pair && other.absorbedMetricId === pair.absorbedMetricId,
      ),
  )
  return {
    mergePairs,
    separateSeries: matches
      .filter(({ fits }) => !mergePairs.some((pair) => fits.includes(pair)))
      .map(({ metricId, fits, conflict }) => ({
        metricId,
        reason: fits.length > 0 ? 'AMBIGUOUS_PAIR' : (conflict ?? 'NO_MATCHING_SERIES'),
      })),
  }
}

import { checkLocalMetricCompatibility } from '@/indicators/lane-compatibility'
import { findRows, idsOf } from '@/store/row-look-up'
import { revise, type UserMetricPlan } from '@/user-metrics/change-set'
import { planGroupingFromSnapshot } from '@/user-metrics/changes/concept-grouping'
import { chosenName } from '@/user-metrics/changes/renaming'
import { absorbSeries } from '@/user-metrics/changes/series-merging'
import type { UserMetricGroupingResult } from '@/user-metrics/changes/trend-grouping'
import { survivorOf } from '@/user-metrics/older-versions/legacy-metric-merges'
import { journalOperation, membershipBefore } from '@/user-metrics/operation-payload'
import type {
  MetricMergePair,
  UserMetric,
  UserMetricRepositorySnapshot,
} from '@/user-metrics/records'
import {
  requireConcept,
  requireMetric,
  unitConversionSnapshot,
} from '@/user-metrics/snapshot-queries'
import { sharedSourceIndicatorIds } from '@/user-metrics/trend-projects'

type Snapshot = UserMetricRepositorySnapshot

/**
 * Joins one concept to another by merging their series where they fit. The next opening of the database
 * takes the merges apart and makes a trend of the two concepts instead.
 */
export function legacyGroupUserMetricConcepts(request: {
  sourceConceptId: string
  targetConceptId: string
  displayName: string
}): UserMetricPlan<UserMetricGroupingResult> {
  return (snapshot, now, newId) => {
    const { sourceConceptId, targetConceptId } = request
    const plan = planGroupingFromSnapshot(snapshot, sourceConceptId, targetConceptId)
    if (plan.blockedCode) throw new Error(plan.blockedCode)
    const names = chosenName(request.displayName)
    const source = requireConcept(snapshot, sourceConceptId)
    const target = requireConcept(snapshot, targetConceptId)

    const moving = findRows(snapshot.metrics, 'conceptId', source.id).filter(
      ({ state }) => state === 'active',
    )
    const metrics = mergeSeries(snapshot, plan.mergePairs, target.id, now)
    for (const metric of moving) {
      if (!metrics.has(metric.id)) {
        metrics.set(metric.id, revise(metric, { conceptId: target.id }, now))
      }
    }
    const ofAbsorbed = <Row extends { metricId: string }>(rows: readonly Row[]) =>
      plan.mergePairs.flatMap(({ absorbedMetricId }) =>
        findRows(rows, 'metricId', absorbedMetricId),
      )
    const memberships = ofAbsorbed(snapshot.memberships)
    const sources = ofAbsorbed(snapshot.sources)
    const rules = ofAbsorbed(snapshot.rules)
    const toSurvivor = (row: { metricId: string }) => ({
      metricId: survivorOf(plan, row.metricId) ?? row.metricId,
      updatedAt: now,
    })
    const operation = journalOperation(
      'group',
      {
        sourceConceptId,
        targetConceptId,
        conceptBefore: [source, target],
        metricBefore: [...metrics.keys()].flatMap((id) => findRows(snapshot.metrics, 'id', id)),
        membershipIds: idsOf(memberships),
        membershipBefore: memberships.map(membershipBefore),
        sourceIds: idsOf(sources),
        sourceMetricLinksBefore: sources.map(({ id, metricId }) => ({ id, metricId })),
        ruleIds: idsOf(rules),
        ruleMetricLinksBefore: rules.map(({ id, metricId }) => ({ id, metricId })),
        manualEntryIds: idsOf(ofAbsorbed(snapshot.manualEntries)),
        mergePairs: plan.mergePairs,
        movedMetricIds: idsOf(moving),
        unitConversions: plan.mergePairs.flatMap((pair) => {
          const absorbed = requireMetric(snapshot, pair.absorbedMetricId)
          const survivor = requireMetric(snapshot, pair.survivorMetricId)
          return unitConversionSnapshot(snapshot, absorbed, survivor) ?? []
        }),
      },
      now,
      newId,
    )
    return {
      result: { operation, plan, targetConceptId },
      changes: {
        concepts: [revise(target, names, now)],
        metrics: [...metrics.values()],
        sources: sources.map((row) => ({ ...row, ...toSurvivor(row) })),
        memberships: memberships.map((row) => ({
          ...row,
          ...toSurvivor(row),
          assignedBy: 'merge',
          operationId: operation.id,
        })),
        rules: rules.map((row) => ({ ...row, ...toSurvivor(row) })),
        operations: [operation],
      },
    }
  }
}

/** Every series that a merge changes, by its id. One that survives several has a revision for each. */
function mergeSeries(
  snapshot: Snapshot,
  mergePairs: readonly MetricMergePair[],
  conceptId: string,
  now: string,
): Map<string, UserMetric> {
  const metrics = new Map<string, UserMetric>()
  const current = (id: string) => metrics.get(id) ?? requireMetric(snapshot, id)
  for (const { absorbedMetricId, survivorMetricId } of mergePairs) {
    const absorbed = current(absorbedMetricId)
    const survivor = current(survivorMetricId)
    const { code } = checkLocalMetricCompatibility(
      absorbed,
      survivor,
      snapshot.conversions,
      sharedSourceIndicatorIds(snapshot, absorbed, survivor),
    )
    if (code) throw new Error(code)
    for (const metric of absorbSeries(absorbed, survivor, now)) {
      metrics.set(metric.id, { ...metric, conceptId })
    }
  }
  return metrics
}

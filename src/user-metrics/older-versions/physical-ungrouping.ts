import { findRow, idsOf } from '@/store/row-look-up'
import { revise, type UserMetricPlan } from '@/user-metrics/change-set'
import type { UserMetricUndoResult } from '@/user-metrics/changes/series-merging'
import {
  countRevisions,
  MERGES_SETTLED,
  survivorOf,
} from '@/user-metrics/older-versions/legacy-metric-merges'
import { journalOperation } from '@/user-metrics/operation-payload'
import type {
  MetricLinkBefore,
  UserMetric,
  UserMetricOperation,
  UserMetricOperationPayload,
  UserMetricRepositorySnapshot,
} from '@/user-metrics/records'

type Snapshot = UserMetricRepositorySnapshot

/** Takes back a joining that merged series. One that merged none is taken back by dissolving the trend. */
export function ungroupUserMetricConcepts(
  operationId: string,
): UserMetricPlan<UserMetricUndoResult> {
  return (snapshot, now, newId) => {
    const grouping = requireMerging(snapshot, operationId)
    const { payload } = grouping
    const { sourceConceptId, targetConceptId, conceptBefore, metricBefore } = payload
    const series = metricBefore.flatMap((before) => restoreSeries(snapshot, before, payload, now))
    const seriesIds = new Set(series.map(({ metric }) => metric.id))
    const mergePairs = payload.mergePairs.filter(
      ({ absorbedMetricId, survivorMetricId }) =>
        seriesIds.has(absorbedMetricId) && seriesIds.has(survivorMetricId),
    )
    const memberships = payload.membershipBefore.flatMap((before) => {
      const membership = findRow(snapshot.memberships, 'id', before.id)
      const isWhereLeft =
        membership?.operationId === operationId &&
        membership.metricId === survivorOf({ mergePairs }, before.metricId)
      return isWhereLeft ? { ...membership, ...before, updatedAt: now } : []
    })
    const moveBack = <Row extends MetricLinkBefore & { updatedAt: string }>(
      rows: readonly Row[],
      links: readonly MetricLinkBefore[],
    ) =>
      links.flatMap(({ id, metricId }) => {
        const row = findRow(rows, 'id', id)
        const isWhereLeft = row?.metricId === survivorOf(payload, metricId)
        return row && isWhereLeft && seriesIds.has(metricId)
          ? { ...row, metricId, updatedAt: now }
          : []
      })
    const sources = moveBack(snapshot.sources, payload.sourceMetricLinksBefore)
    const rules = moveBack(snapshot.rules, payload.ruleMetricLinksBefore)
    const concepts = conceptBefore.flatMap((before) => {
      const concept = findRow(snapshot.concepts, 'id', before.id)
      if (!concept || before.id !== targetConceptId) return []
      return { concept, before, isChanged: concept.revision > before.revision + 1 }
    })

    const merged = [metricBefore, payload.membershipIds, payload.sourceIds, payload.ruleIds].flat()
    const restored = [series, memberships, sources, rules].flat()
    const undo = journalOperation(
      'ungroup',
      {
        sourceConceptId,
        targetConceptId,
        conceptBefore,
        metricBefore,
        sourceMetricLinksBefore: payload.sourceMetricLinksBefore,
        ruleMetricLinksBefore: payload.ruleMetricLinksBefore,
        movedMetricIds: payload.movedMetricIds,
        mergePairs,
        membershipIds: idsOf(memberships),
        sourceIds: idsOf(sources),
        ruleIds: idsOf(rules),
      },
      now,
      newId,
    )
    return {
      result: {
        restored: series.length + memberships.length,
        skipped: merged.length - restored.length,
        review: [...series, ...concepts].filter(({ isChanged }) => isChanged).length,
      },
      changes: {
        concepts: concepts
          .filter(({ isChanged }) => !isChanged)
          .map(({ concept, before }) => revise(concept, before, now)),
        metrics: series.map(({ metric }) => metric),
        sources,
        memberships,
        rules,
        operations: [{ ...grouping, status: 'undone', undoneAt: now }, undo],
      },
    }
  }
}

function requireMerging(snapshot: Snapshot, operationId: string): UserMetricOperation {
  const operation = findRow(snapshot.operations, 'id', operationId)
  if (operation?.type !== 'group') throw new Error('USER_METRIC_GROUP_OPERATION_NOT_FOUND')
  const { status, payload } = operation
  // The start of the app may have taken the merges apart, and nothing tells what was changed since.
  if (status === 'undone' || MERGES_SETTLED in payload) {
    throw new Error('USER_METRIC_GROUP_ALREADY_UNDONE')
  }
  if (!payload.sourceConceptId || !payload.targetConceptId || payload.metricBefore.length === 0) {
    throw new Error('USER_METRIC_GROUP_OPERATION_INVALID')
  }
  return operation
}

/** A series that was changed since goes back to its concept and its own lane, but keeps the change. */
function restoreSeries(
  snapshot: Snapshot,
  before: UserMetric,
  payload: UserMetricOperationPayload,
  now: string,
) {
  const metric = findRow(snapshot.metrics, 'id', before.id)
  const survivorId = survivorOf(payload, before.id)
  const isWhereLeft =
    metric?.conceptId === payload.targetConceptId &&
    metric.state === (survivorId ? 'merged' : 'active') &&
    metric.mergedIntoId === survivorId
  if (!isWhereLeft) return []
  const isChanged = metric.revision > before.revision + countRevisions(payload, before.id)
  const { conceptId, state, mergedIntoId } = before
  return [
    {
      isChanged,
      metric: revise(metric, isChanged ? { conceptId, state, mergedIntoId } : before, now),
    },
  ]
}

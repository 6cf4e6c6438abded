/*
 * Builds plans that fold one series into another and that undo this later. A plan reads a snapshot
 * and returns a result with the rows to write. Merging moves the source's rows to the target and
 * journals their ids and earlier state in an operation. Unmerging reads that operation back and
 * returns only rows that are still where the merge put them, so the payload written by the one
 * must hold all that the other needs.
 */
import { checkLocalMetricCompatibility } from '@/indicators/lane-compatibility'
import { findRow, findRows, idsOf } from '@/store/row-look-up'
import { revise, type UserMetricPlan } from '@/user-metrics/change-set'
import { linkSeries } from '@/user-metrics/changes/series-links'
import { journalOperation, membershipBefore, metricBefore } from '@/user-metrics/operation-payload'
import type { MetricLinkBefore, UserMetric, UserMetricOperation } from '@/user-metrics/records'
import {
  assertMetricsCanBeGrouped,
  findMetricGroup,
  requireMetric,
  unitConversionSnapshot,
} from '@/user-metrics/snapshot-queries'
import { sharedSourceIndicatorIds } from '@/user-metrics/trend-projects'

/**
 * Has the values of one series drawn in another. Typed-in values stay stored where they are, and are found
 * through the merge.
 */
export function mergeUserMetrics({
  sourceMetricId,
  targetMetricId,
}: {
  sourceMetricId: string
  targetMetricId: string
}): UserMetricPlan<UserMetricOperation> {
  return (snapshot, now, newId) => {
    // Without this, one row would be revised twice in the same change and end up merged into
    // itself.
    if (sourceMetricId === targetMetricId) throw new Error('USER_METRIC_MERGE_SAME_TARGET')
    const source = requireMetric(snapshot, sourceMetricId)
    const target = requireMetric(snapshot, targetMetricId)
    assertMetricsCanBeGrouped(snapshot, [source, target])
    // Only this direction is refused here. A typed-in series may go into a laboratory's one if the
    // compatibility check below agrees.
    if (source.originKind === 'lab' && target.originKind === 'manual') {
      throw new Error('USER_METRIC_MANUAL_TARGET_FORBIDDEN')
    }
    const { code } = checkLocalMetricCompatibility(
      source,
      target,
      snapshot.conversions,
      sharedSourceIndicatorIds(snapshot, source, target),
    )
    if (code) throw new Error(code)

    // These are the rows that move. They are read once, so that the journalled ids and the rows
    // written below are the same set.
    const memberships = findRows(snapshot.memberships, 'metricId', source.id)
    const sources = findRows(snapshot.sources, 'metricId', source.id)
    const rules = findRows(snapshot.rules, 'metricId', source.id)
    const conversion = unitConversionSnapshot(snapshot, source, target)
    // Typed-in values are listed although they do not move, because the undo counts them. The
    // conversion is only recorded: no stored value is recalculated, and the list is empty when
    // there is none.
    const operation = {
      ...journalOperation(
        'merge',
        {
          membershipIds: idsOf(memberships),
          membershipBefore: memberships.map(membershipBefore),
          manualEntryIds: idsOf(findRows(snapshot.manualEntries, 'metricId', source.id)),
          sourceIds: idsOf(sources),
          ruleIds: idsOf(rules),
          sourceBefore: metricBefore(source),
          targetBefore: metricBefore(target),
          unitConversions: conversion ? [conversion] : [],
        },
        now,
        newId,
      ),
      sourceMetricId,
      targetMetricId,
    }
    const moved = { metricId: target.id, updatedAt: now }
    // Memberships also get the id of this operation. The undo compares it to tell rows that this
    // merge placed from others that have come to the target.
    return {
      result: operation,
      changes: {
        metrics: absorbSeries(source, target, now),
        sources: sources.map((row) => ({ ...row, ...moved })),
        memberships: memberships.map((row) => ({
          ...row,
          ...moved,
          assignedBy: 'merge',
          operationId: operation.id,
        })),
        rules: rules.map((row) => ({ ...row, ...moved })),
        operations: [operation],
      },
    }
  }
}

/** Has the values of one series drawn in another. */
export function absorbSeries(
  absorbed: UserMetric,
  survivor: UserMetric,
  now: string,
): UserMetric[] {
  // The survivor's own data wins: the specimen family is filled in only where it is null or
  // undefined, and its method keys keep their place, with unknown ones appended. Both rows are
  // revised even if nothing is added, and the undo relies on the merge being exactly one revision
  // of the survivor.
  return [
    revise(absorbed, { state: 'merged', mergedIntoId: survivor.id }, now),
    revise(
      survivor,
      {
        specimenFamily: survivor.specimenFamily ?? absorbed.specimenFamily,
        methodKeys: [...new Set([...survivor.methodKeys, ...absorbed.methodKeys])],
      },
      now,
    ),
  ]
}

/** How much of a merge could be taken back. */
export interface UserMetricUndoResult {
  /**
   * Counts memberships and typed-in values, not sources or rules.
   */
  restored: number
  /** Was no longer where the merge had left it, and stays there. */
  skipped: number
  /** Was changed since, and keeps that change. */
  review: number
}

/** Takes a merge back. What was changed since stays as it is now. */
export function unmergeUserMetrics(operationId: string): UserMetricPlan<UserMetricUndoResult> {
  return (snapshot, now, newId) => {
    const merge = findRow(snapshot.operations, 'id', operationId)
    // Covers an unknown id as well as an operation of another type.
    if (merge?.type !== 'merge') throw new Error('USER_METRIC_MERGE_OPERATION_NOT_FOUND')
    if (merge.status === 'undone') throw new Error('USER_METRIC_MERGE_ALREADY_UNDONE')
    const { sourceMetricId, targetMetricId, payload } = merge
    const { sourceBefore, targetBefore } = payload
    // Both ids and both earlier states are needed to write anything back, so an operation lacking
    // one is refused before any row is built.
    if (!sourceMetricId || !targetMetricId || !sourceBefore || !targetBefore) {
      throw new Error('USER_METRIC_MERGE_OPERATION_INVALID')
    }
    const source = findRow(snapshot.metrics, 'id', sourceMetricId)
    const target = findRow(snapshot.metrics, 'id', targetMetricId)
    if (!source || !target) throw new Error('USER_METRIC_NOT_FOUND')

    // The merge accounts for one revision. With 1 before it, 2 means untouched since, and 3 means
    // that something else has changed the target.
    const isTargetChanged = target.revision > targetBefore.revision + 1
    // A membership must still be in the target and still carry this merge's operation id;
    // otherwise it drops out here and counts as skipped. The recorded fields go over the current
    // ones, and the time of the undo goes last so that it is not overwritten by them.
    const memberships = payload.membershipBefore.flatMap((before) => {
      const membership = findRow(snapshot.memberships, 'id', before.id)
      const isWhereLeft =
        membership?.metricId === targetMetricId && membership.operationId === operationId
      return isWhereLeft ? { ...membership, ...before, updatedAt: now } : []
    })
    // These never left the source, so they are only counted and not written. Values added to it
    // since the merge are not in the recorded ids and do not count.
    const entries = findRows(snapshot.manualEntries, 'metricId', sourceMetricId).filter(({ id }) =>
      payload.manualEntryIds.includes(id),
    )
    // Sources and rules are matched by recorded id and by still being in the target. Rows that the
    // target had before, or got later, stay there.
    const moveBack = <Row extends MetricLinkBefore>(rows: readonly Row[], ids: readonly string[]) =>
      findRows(rows, 'metricId', targetMetricId)
        .filter(({ id }) => ids.includes(id))
        .map((row) => ({ ...row, metricId: sourceMetricId, updatedAt: now }))
    const sources = moveBack(snapshot.sources, payload.sourceIds)
    const rules = moveBack(snapshot.rules, payload.ruleIds)
    // Lists what really goes back, which can be less than the merge had moved.
    const undo = journalOperation(
      'unmerge',
      { membershipIds: idsOf(memberships), sourceIds: idsOf(sources), ruleIds: idsOf(rules) },
      now,
      newId,
    )
    const restored = memberships.length + entries.length
    // Its concept may have gone to another trend, and only series that are drawn go along at once.
    const trend = findMetricGroup(snapshot, source)
    // A series without any link also counts as left behind, since undefined differs from the
    // trend's id. Without a trend no link is written.
    const isLeftBehind =
      trend && findRow(snapshot.groupSeriesLinks, 'metricId', source.id)?.groupId !== trend.id
    // With 2 memberships and 1 typed-in value recorded and 2 restored, 1 is skipped. A target
    // changed since is revised with no fields, so it also keeps what it took over in the merge.
    return {
      result: {
        restored,
        skipped: payload.membershipIds.length + payload.manualEntryIds.length - restored,
        review: isTargetChanged ? 1 : 0,
      },
      changes: {
        metrics: [
          revise(source, sourceBefore, now),
          revise(target, isTargetChanged ? {} : targetBefore, now),
        ],
        groupSeriesLinks: isLeftBehind
          ? [linkSeries(snapshot, source, source, trend.id, now)]
          : undefined,
        sources,
        memberships,
        rules,
        operations: [
          { ...merge, status: 'undone', undoneAt: now },
          { ...undo, sourceMetricId, targetMetricId },
        ],
      },
    }
  }
}

import { checkLocalMetricCompatibility } from '@/indicators/lane-compatibility'
import {
  buildLocalUserMetricMatchKey,
  buildLocalUserMetricSourceContext,
  localSpecimenFamily,
} from '@/indicators/match-keys'
import { normalizeUserMetricText } from '@/indicators/user-metric-text'
import type { ValueKind } from '@/indicators/value-kinds'
import type { Sql } from '@/platform/database.types'
import {
  type ReportReviewSnapshot,
  type ReportReviewSnapshotItem,
  snapshotItemToReportItem,
} from '@/reports/review-snapshot'
import { nowISO } from '@/store/ids-and-times'
import { membershipRowId, sourceRowId } from '@/user-metrics/derived-ids'
import { addSeries } from '@/user-metrics/grouping-migration'
import type {
  UserMetricMembership,
  UserMetricRepositorySnapshot,
  UserMetricSource,
} from '@/user-metrics/records'
import { createUserMetricsRepository } from '@/user-metrics/repository'
import { readSnapshot } from '@/user-metrics/repository-snapshot'
import { SQLiteUserMetricRepositoryStore } from '@/user-metrics/repository-store'
import {
  insertMissingRow,
  insertRow,
  MEMBERSHIPS,
  SOURCES,
} from '@/user-metrics/repository-tables'
import { findRow, findRows } from '@/user-metrics/row-look-up'
import { metricIndicatorDomains, resolveActiveMetricId } from '@/user-metrics/snapshot-queries'
import { resolveActiveTrendAssignmentMetric } from '@/user-metrics/trend-assignment-store'
import { resolveReportTrendOptions } from '@/user-metrics/trend-destinations'

type Snapshot = UserMetricRepositorySnapshot

type Place = Pick<UserMetricMembership, 'metricId' | 'assignedBy' | 'ruleId'>

/** One stored result of a report, with all that decides on its series. */
export interface ArchiveEvidence {
  observation: Pick<UserMetricMembership, 'sourceKind' | 'sourceObservationId'>
  reportItemId: string
  /** What was measured: a built-in indicator, or a concept of the person's own. */
  identity: Pick<UserMetricSource, 'sourceKind' | 'sourceId'>
  rawName: string
  displayName: string
  valueKind: ValueKind
  unit: string | null
  specimen: string | null
  method: string | null
  statusScale: string | null
  linkedIndicatorId: string | null
  linkedIndicatorKey: string | null
  /** The place that the line had by the person's choice or by a rule. */
  kept?: UserMetricMembership
  /** Where the service has the result. */
  assigned?: Place
}

/** Gives each result its place. Resolves to the rules that placed one elsewhere than the service did. */
export async function placeEvidence(
  tx: Sql,
  reportId: string,
  results: readonly ArchiveEvidence[],
): Promise<string[]> {
  const snapshot = await readSnapshot(tx)
  const correctedRuleIds = new Set<string>()
  for (const evidence of results) {
    const { assigned } = evidence
    const { metricId, ruleId } = await assignEvidenceMembership(tx, snapshot, evidence, reportId)
    const isCorrected =
      assigned && (assigned.metricId !== metricId || assigned.ruleId !== ruleId)
    if (ruleId && isCorrected) correctedRuleIds.add(ruleId)
  }
  return [...correctedRuleIds]
}

/**
 * A result stays where it was, or else goes where a remembered rule or the service has it. A series that its
 * value can't be compared with is passed over; when none is left it gets one of its own.
 */
async function assignEvidenceMembership(
  tx: Sql,
  snapshot: Snapshot,
  evidence: ArchiveEvidence,
  reportId: string,
): Promise<Place> {
  const { observation, reportItemId, kept, assigned } = evidence
  const now = nowISO()
  const rule = findRow(snapshot.rules, 'matchKey', buildLocalUserMetricMatchKey(evidence))
  const remembered = rule && !rule.disabledAt && { ...rule, assignedBy: 'user_confirmed', ruleId: rule.id }
  const found = [kept, remembered, assigned].find(
    (place) => place && isCompatibleCandidate(snapshot, place.metricId, evidence),
  )
  const { metricId, assignedBy, ruleId } = found || {
    metricId: await createFallbackMetric(tx, snapshot, evidence, now),
    assignedBy: 'new_metric',
    ruleId: null,
  }

  const id = kept?.id ?? membershipRowId(observation)
  // Among many thousand results two may share the short id.
  const isTaken = await tx.first('SELECT 1 FROM user_metric_memberships WHERE id = ?', [id])
  await insertRow(tx, MEMBERSHIPS, {
    id: isTaken ? `${id}-${observation.sourceObservationId}` : id,
    metricId,
    ...observation,
    sourceReportId: reportId,
    sourceReportItemId: reportItemId,
    originMetricId: kept?.originMetricId ?? metricId,
    assignedBy,
    ruleId,
    operationId: kept?.operationId ?? null,
    needsReview: kept?.needsReview ?? false,
    createdAt: kept?.createdAt ?? now,
    updatedAt: now,
  })
  return { metricId, assignedBy, ruleId }
}

function isCompatibleCandidate(snapshot: Snapshot, metricId: string, evidence: ArchiveEvidence) {
  const metric = findRow(snapshot.metrics, 'id', metricId)
  if (metric?.state !== 'active') return false
  const lane = {
    ...evidence,
    specimenFamily: localSpecimenFamily(evidence.specimen),
    standardUnitRaw: evidence.unit,
    methodKeys: methodKeysOf(evidence),
  }
  const sharedIndicatorIds = metricIndicatorDomains(snapshot, metric).filter(
    (id) => id === evidence.linkedIndicatorId,
  )
  return checkLocalMetricCompatibility(lane, metric, snapshot.conversions, sharedIndicatorIds)
    .compatible
}

function methodKeysOf({ method }: ArchiveEvidence) {
  return [normalizeUserMetricText(method)].filter(Boolean)
}

/** Finds or makes the series for results of this very thing in this specimen, kind, unit and method. */
async function createFallbackMetric(
  tx: Sql,
  snapshot: Snapshot,
  evidence: ArchiveEvidence,
  now: string,
) {
  const source = { ...evidence.identity, contextKey: buildLocalUserMetricSourceContext(evidence) }
  const known = findRows(snapshot.sources, 'sourceId', source.sourceId).find(
    ({ sourceKind, contextKey }) =>
      sourceKind === source.sourceKind && contextKey === source.contextKey,
  )
  if (known && isCompatibleCandidate(snapshot, known.metricId, evidence)) return known.metricId

  const shortId = sourceRowId(source)
  const holder = findRow(snapshot.sources, 'id', shortId)
  const isTaken = holder && holder !== known
  const rowId = isTaken ? `${shortId}-${source.sourceId}` : shortId
  const id = rowId.replace('um-source-', 'um-local-')
  const successor = resolveActiveMetricId(snapshot, id)
  if (successor) return successor

  const made = { createdAt: now, updatedAt: now }
  const { displayName, valueKind, statusScale, linkedIndicatorId, linkedIndicatorKey } = evidence
  await addSeries(
    tx,
    {
      id,
      conceptId: `concept-${id}`,
      displayName,
      normalizedName: normalizeUserMetricText(displayName),
      valueKind,
      originKind: 'lab',
      standardUnitRaw: evidence.unit,
      referenceLow: null,
      referenceHigh: null,
      specimenFamily: localSpecimenFamily(evidence.specimen),
      statusScale,
      methodKeys: methodKeysOf(evidence),
      linkedIndicatorId,
      linkedIndicatorKey,
      state: 'active',
      mergedIntoId: null,
      revision: 0,
      ...made,
    },
    null,
  )
  await insertMissingRow(tx, SOURCES, { id: rowId, metricId: id, ...source, ...made })
  return id
}

/** Moves the results of a reviewed report to the trends that were chosen for its lines. */
export async function applyLocalReviewTrendAssignments(
  tx: Sql,
  reportId: string,
  { items }: ReportReviewSnapshot,
) {
  const store = new SQLiteUserMetricRepositoryStore(async () => tx, true)
  const { reassignUserMetricMemberships } = createUserMetricsRepository(store)
  for (const line of items) {
    const membership = await tx.first<{ id: string; metricId: string }>(
      `SELECT id, metric_id AS metricId FROM user_metric_memberships
        WHERE source_report_id = ? AND source_report_item_id = ?`,
      [reportId, line.id],
    )
    if (!membership) continue
    const move = (destination: { targetMetricId?: string; newMetricName?: string }) =>
      reassignUserMetricMemberships({
        membershipIds: [membership.id],
        ...destination,
        allowProjectLane: true,
      })

    if (line.trendAssignmentMode === 'automatic') {
      const { recommendedMetricId } = resolveReportTrendOptions(
        snapshotItemToReportItem(line, reportId),
        await store.loadSnapshot(),
        membership.metricId,
      )
      if (recommendedMetricId && recommendedMetricId !== membership.metricId) {
        await move({ targetMetricId: recommendedMetricId }).catch(() => {
          // Nobody asked for the move: the result is well where it is.
        })
      }
      continue
    }
    try {
      await move(await findChosenTrend(tx, line))
    } catch (error) {
      const isThere = error instanceof Error && error.message === 'USER_METRIC_REASSIGN_SAME_TARGET'
      if (isThere) continue
      await tx.run(
        'UPDATE user_metric_memberships SET needs_review = 1, updated_at = ? WHERE id = ?',
        [nowISO(), membership.id],
      )
    }
  }
}

async function findChosenTrend(tx: Sql, line: ReportReviewSnapshotItem) {
  if (line.trendAssignmentMode === 'new') return { newMetricName: line.trendNewMetricName?.trim() }
  const targetMetricId = await resolveActiveTrendAssignmentMetric(tx, {
    targetMetricId: line.trendTargetMetricId,
    targetGroupId: line.trendTargetGroupId,
    targetStableKey: line.trendTargetStableKey,
  })
  return { targetMetricId: targetMetricId ?? undefined }
}

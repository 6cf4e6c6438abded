import { checkLocalMetricCompatibility } from '@/indicators/lane-compatibility'
import {
  buildLocalUserMetricMatchKey,
  buildLocalUserMetricSourceContext,
  localSpecimenFamily,
} from '@/indicators/match-keys'
import { normalizeUserMetricText } from '@/indicators/user-metric-text'
import type { ValueKind } from '@/indicators/value-kinds'
import type { Sql } from '@/platform/database.types'
import type { ReportReviewSnapshot, ReportReviewSnapshotItem } from '@/results/review-snapshot'
import { nowISO } from '@/store/ids-and-times'
import { findRow, findRows } from '@/store/row-look-up'
import { ownConceptId, membershipRowId, sourceRowId } from '@/user-metrics/derived-ids'
import type {
  UserMetricMembership,
  UserMetricRepositorySnapshot,
  UserMetricSource,
} from '@/user-metrics/records'
import { createUserMetricsRepository } from '@/user-metrics/repository'
import { readSnapshot } from '@/user-metrics/repository-snapshot'
import {
  SQLiteUserMetricRepositoryStore,
  type UserMetricRepositoryStore,
} from '@/user-metrics/repository-store'
import {
  insertMissingRows,
  insertRows,
  MEMBERSHIPS,
  SOURCES,
} from '@/user-metrics/repository-tables'
import { addSeries } from '@/user-metrics/series-store'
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
  /** Where the service has the result. */
  assigned?: Place
}

/**
 * Gives each result its place; `kept` are those that lines had by the person's choice or by a rule. Resolves to
 * the ids of the rules that placed a result elsewhere than the service did.
 */
export async function placeEvidence(
  tx: Sql,
  reportId: string,
  results: readonly ArchiveEvidence[],
  kept: readonly UserMetricMembership[],
): Promise<string[]> {
  const snapshot = await readSnapshot(tx)
  const correctedRuleIds = new Set<string>()
  for (const evidence of results) {
    const before = findRow(kept, 'sourceReportItemId', evidence.reportItemId)
    const place = await findPlace(tx, snapshot, evidence, before)
    await assignEvidenceMembership(tx, reportId, evidence, place, before)

    const { assigned } = evidence
    const isCorrected =
      assigned && (assigned.metricId !== place.metricId || assigned.ruleId !== place.ruleId)
    if (place.ruleId && isCorrected) correctedRuleIds.add(place.ruleId)
  }
  return [...correctedRuleIds]
}

/**
 * A result stays where it was, or else goes where a remembered rule or the service has it. A series that its
 * value can't be compared with is passed over; when none is left, it gets one of its own.
 */
async function findPlace(
  tx: Sql,
  snapshot: Snapshot,
  evidence: ArchiveEvidence,
  before: Place | undefined,
): Promise<Place> {
  const rule = findRow(snapshot.rules, 'matchKey', buildLocalUserMetricMatchKey(evidence))
  const remembered = rule &&
    !rule.disabledAt && { metricId: rule.metricId, assignedBy: 'user_confirmed', ruleId: rule.id }
  const place = [before, remembered, evidence.assigned].find(
    (one) => one && isCompatibleCandidate(snapshot, one.metricId, evidence),
  )
  if (place) return place
  const metricId = await createFallbackMetric(tx, snapshot, evidence)
  return { metricId, assignedBy: 'new_metric', ruleId: null }
}

/** The line's membership goes on, even where it leads elsewhere now. */
async function assignEvidenceMembership(
  tx: Sql,
  reportId: string,
  { observation, reportItemId }: ArchiveEvidence,
  { metricId, assignedBy, ruleId }: Place,
  before: UserMetricMembership | undefined,
) {
  const id = before?.id ?? membershipRowId(observation)
  // Among many thousand results two may share the short id.
  const isTaken = await tx.first('SELECT 1 FROM user_metric_memberships WHERE id = ?', [id])
  const now = nowISO()
  await insertRows(tx, MEMBERSHIPS, [
    {
      originMetricId: metricId,
      operationId: null,
      needsReview: false,
      createdAt: now,
      ...before,
      id: isTaken ? `${id}-${observation.sourceObservationId}` : id,
      metricId,
      ...observation,
      sourceReportId: reportId,
      sourceReportItemId: reportItemId,
      assignedBy,
      ruleId,
      updatedAt: now,
    },
  ])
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
async function createFallbackMetric(tx: Sql, snapshot: Snapshot, evidence: ArchiveEvidence) {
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

  const now = nowISO()
  const made = { createdAt: now, updatedAt: now }
  const { displayName, valueKind, statusScale, linkedIndicatorId, linkedIndicatorKey } = evidence
  await addSeries(
    tx,
    {
      id,
      conceptId: ownConceptId(id),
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
  await insertMissingRows(tx, SOURCES, [{ id: rowId, metricId: id, ...source, ...made }])
  return id
}

/** Moves the results of a reviewed report to the trends that were chosen for its lines. */
export async function applyLocalReviewTrendAssignments(
  tx: Sql,
  reportId: string,
  { items }: ReportReviewSnapshot,
) {
  const store = new SQLiteUserMetricRepositoryStore(tx)
  const { reassignUserMetricMemberships } = createUserMetricsRepository(store)
  const misplaced: string[] = []
  for (const line of items) {
    const membership = await tx.first<{ id: string; metricId: string }>(
      `SELECT id, metric_id AS metricId FROM user_metric_memberships
        WHERE source_report_id = ? AND source_report_item_id = ?`,
      [reportId, line.id],
    )
    if (!membership) continue
    try {
      await reassignUserMetricMemberships({
        membershipIds: [membership.id],
        ...(await findChosenTrend(tx, store, line, membership.metricId)),
        allowProjectLane: true,
      })
    } catch (error) {
      const isThere = error instanceof Error && error.message === 'USER_METRIC_REASSIGN_SAME_TARGET'
      // Where nobody asked for a move, the result is well where it is.
      if (!isThere && line.trendAssignmentMode !== 'automatic') misplaced.push(membership.id)
    }
  }
  // All at once, for after a write of its own the store reads the whole record anew.
  await tx.run(
    `UPDATE user_metric_memberships SET needs_review = 1, updated_at = ?
      WHERE id IN (SELECT value FROM json_each(?))`,
    [nowISO(), JSON.stringify(misplaced)],
  )
}

async function findChosenTrend(
  tx: Sql,
  store: UserMetricRepositoryStore,
  line: ReportReviewSnapshotItem,
  currentMetricId: string,
) {
  if (line.trendAssignmentMode === 'new') return { newMetricName: line.trendNewMetricName?.trim() }
  if (line.trendAssignmentMode === 'automatic') {
    // The move that follows asks for the same.
    const snapshot = await store.loadSnapshot({ evidence: true })
    const { recommendedMetricId } = resolveReportTrendOptions(line, snapshot, currentMetricId)
    return { targetMetricId: recommendedMetricId ?? undefined }
  }
  const targetMetricId = await resolveActiveTrendAssignmentMetric(tx, {
    targetMetricId: line.trendTargetMetricId,
    targetGroupId: line.trendTargetGroupId,
    targetStableKey: line.trendTargetStableKey,
  })
  return { targetMetricId: targetMetricId ?? undefined }
}

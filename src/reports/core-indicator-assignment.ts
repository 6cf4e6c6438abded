import type { Sql } from '@/platform/database.types'
import { insertCoreObservation, readCoreObservation } from '@/reports/observation-rows'
import { applyCoreIndicatorChoice, type IndicatorChoice } from '@/reports/report-associations'
import { changeSavedReports } from '@/reports/report-change'
import { createLocalReportLaneWriter } from '@/reports/report-lanes'
import {
  type LocalResultProjection,
  observedValue,
  projectLocalResult,
} from '@/reports/result-projection'
import type { LocalObservation } from '@/results/observation-records'
import type { ReportItem } from '@/results/report-item'
import { mutateLocalReportItemsInTransaction, readSavedLines } from '@/results/saved-report-lines'
import { captureAccountSession } from '@/store/account-session'
import { requestCloudBackupSync } from '@/store/backup-signals'
import { nowISO } from '@/store/ids-and-times'
import { findUnspentId } from '@/store/unspent-ids'
import type { UserMetricMembership, UserMetricSource } from '@/user-metrics/records'
import {
  insertMissingRows,
  insertRows,
  MEMBERSHIPS,
  SOURCES,
} from '@/user-metrics/repository-tables'

/** A result of a saved report, and the built-in indicator that the person chose for it. */
export interface CoreIndicatorAssignment {
  observationId: string
  choice: IndicatorChoice & { key: string; displayNameZh: string }
}

export async function assignLocalObservationToCoreIndicator(
  observationId: string,
  choice: CoreIndicatorAssignment['choice'],
) {
  const [observation] = await assignLocalObservationsToCoreIndicators([{ observationId, choice }])
  return observation!
}

/**
 * Puts results on the trends of the chosen indicators, along with what `afterAssignments` does: all of it or
 * nothing.
 */
export async function assignLocalObservationsToCoreIndicators(
  assignments: readonly CoreIndicatorAssignment[],
  { afterAssignments }: { afterAssignments?: (tx: Sql) => Promise<unknown> } = {},
): Promise<LocalObservation[]> {
  if (assignments.length === 0 && !afterAssignments) return []
  const session = captureAccountSession()
  const observations = await changeSavedReports(session, async (tx) => {
    const ids = await assignAll(tx, assignments)
    await afterAssignments?.(tx)
    const assigned: LocalObservation[] = []
    for (const id of ids) {
      const observation = await readCoreObservation(tx, id)
      if (!observation) throw new Error('LOCAL_OBSERVATION_NOT_FOUND')
      assigned.push(observation)
    }
    return assigned
  })
  requestCloudBackupSync(session.userId)
  return observations
}

async function assignAll(tx: Sql, assignments: readonly CoreIndicatorAssignment[]) {
  const now = nowISO()
  const placeLines = createLocalReportLaneWriter(tx, now)
  const findSavedLine = createSavedLineFinder(tx)
  const changes = new Map<string, Map<string, (line: ReportItem) => ReportItem>>()
  const ids: string[] = []

  for (const { observationId, choice } of assignments) {
    const result = await readResult(tx, observationId)
    const { sourceReportId: reportId, sourceReportItemId: lineId } = result
    const assign = (line: ReportItem) => applyCoreIndicatorChoice(line, choice)
    const line = assign({
      rawName: choice.displayNameZh,
      ...(await findSavedLine(reportId, lineId)),
      id: lineId || observationId,
      reportId: reportId ?? '',
      resultRaw: result.rawValue,
      unitRaw: result.rawUnit,
      referenceRangeRaw: result.rawReferenceRange,
      verificationStatus: result.verificationStatus,
    })
    const projection = projectLocalResult(line)
    const assigned = { result, choice, line, projection }
    const id = await writeResult(tx, assigned)
    const [metricId] = await placeLines(reportId || `legacy:${observationId}`, [
      { line, projection },
    ])
    await writePlace(tx, assigned, id, metricId!, now)

    ids.push(id)
    if (reportId && lineId) {
      changes.set(reportId, (changes.get(reportId) ?? new Map()).set(lineId, assign))
    }
  }
  for (const [reportId, updaters] of changes) {
    await mutateLocalReportItemsInTransaction(tx, reportId, updaters)
  }
  return ids
}

/** What an observation keeps when it gets another indicator. */
type SavedResult = Pick<
  LocalObservation,
  | 'id'
  | 'observedAt'
  | 'rawValue'
  | 'rawUnit'
  | 'rawFlag'
  | 'rawReferenceRange'
  | 'hospitalName'
  | 'reportType'
  | 'sourceReportId'
  | 'sourceReportItemId'
  | 'verificationStatus'
  | 'createdAt'
> & { isPrivate: number }

async function readResult(tx: Sql, id: string) {
  const columns = `id, observed_at AS observedAt, raw_value AS rawValue, raw_unit AS rawUnit,
    raw_flag AS rawFlag, raw_reference_range AS rawReferenceRange, hospital_name AS hospitalName,
    report_type AS reportType, source_report_id AS sourceReportId, created_at AS createdAt`
  const result = await tx.first<SavedResult>(
    `SELECT ${columns}, source_report_item_id AS sourceReportItemId,
        verification_status AS verificationStatus, false AS isPrivate
      FROM observations WHERE id = ?1
      UNION ALL
      SELECT ${columns}, report_item_id, 'verified', true
      FROM user_lab_concept_observations
      WHERE id = ?1 AND concept_id IN (SELECT id FROM user_lab_concepts)`,
    [id],
  )
  if (!result) throw new Error('LOCAL_OBSERVATION_NOT_FOUND')
  return result
}

interface AssignedResult {
  result: SavedResult
  choice: CoreIndicatorAssignment['choice']
  /** The line of the report as it is with the choice. */
  line: ReportItem
  projection: LocalResultProjection
}

/** Gives the id under which the result now stands among those of built-in indicators. */
async function writeResult(tx: Sql, { result, choice, line, projection }: AssignedResult) {
  const { isPrivate, ...kept } = result
  const id = isPrivate ? await findUnspentId(tx, 'observations', kept.id) : kept.id
  await insertCoreObservation(tx, {
    ...kept,
    id,
    indicatorId: line.indicatorId ?? null,
    indicatorKey: choice.key,
    indicatorNameZh: choice.displayNameZh,
    displayCategory: choice.displayCategory ?? null,
    canonicalUnit: choice.canonicalUnit ?? null,
    reportImageUri: null,
    ...observedValue(projection),
  })
  if (isPrivate) {
    await tx.run('DELETE FROM user_lab_concept_observations WHERE id = ?', [kept.id])
  }
  return id
}

async function writePlace(
  tx: Sql,
  { result, choice, line }: AssignedResult,
  observationId: string,
  metricId: string,
  now: string,
) {
  const [before] = await tx.all<Pick<UserMetricMembership, 'id' | 'createdAt'>>(
    `DELETE FROM user_metric_memberships
      WHERE source_kind IN ('core_observation', 'user_concept_observation')
        AND source_observation_id = ?
      RETURNING id, created_at AS createdAt`,
    [result.id],
  )
  await insertRows(tx, MEMBERSHIPS, [
    {
      id: before?.id ?? `local-membership:${line.reportId}:${line.id}`,
      metricId,
      sourceKind: 'core_observation',
      sourceObservationId: observationId,
      sourceReportId: result.sourceReportId,
      sourceReportItemId: result.sourceReportItemId,
      originMetricId: metricId,
      assignedBy: 'user_confirmed',
      ruleId: null,
      operationId: null,
      needsReview: false,
      createdAt: before?.createdAt ?? now,
      updatedAt: now,
    },
  ])
  await insertMissingRows<UserMetricSource>(tx, SOURCES, [
    {
      id: `local-source:${metricId}:${choice.key}`,
      metricId,
      sourceKind: 'core_indicator',
      sourceId: choice.key,
      contextKey: metricId,
      createdAt: now,
      updatedAt: now,
    },
  ])
}

/** Reads the lines of each report once. */
function createSavedLineFinder(tx: Sql) {
  const linesByReport = new Map<string, readonly ReportItem[]>()
  return async function findSavedLine(reportId: string | null, lineId: string | null) {
    if (!reportId) return undefined
    const lines = linesByReport.get(reportId) ?? (await readSavedLines(tx, reportId))
    linesByReport.set(reportId, lines)
    return lines.find(({ id }) => id === lineId)
  }
}

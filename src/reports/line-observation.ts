import { normalizeUserMetricText } from '@/indicators/user-metric-text'
import type { Sql } from '@/platform/database.types'
import {
  describePrintedLine,
  insertCoreObservation,
  upsertPrivateObservation,
} from '@/reports/observation-rows'
import { type LocalResultProjection, projectLocalObservation } from '@/reports/result-projection'
import type { LocalLabReport } from '@/results/observation-records'
import type { ReportItem } from '@/results/report-item'
import { findUnspentId } from '@/store/unspent-ids'
import { type RecordTable, writeRows } from '@/user-metrics/repository-tables'

export type LocalReportHeader = Omit<LocalLabReport, 'status' | 'reviewSnapshotJson'>

export interface ObservedLine {
  report: LocalReportHeader
  line: ReportItem
  projection: LocalResultProjection
  wasSaved: boolean
  /** The observation that the line had, in whichever of the two tables it stood. */
  coreObservationId?: string
  privateObservationId?: string
  now: string
}

/**
 * Writes the one observation of a line, and tells what a membership says of it and what feeds its series: the
 * built-in indicator, or else a concept of the line's own.
 */
export async function writeLineObservation(tx: Sql, observed: ObservedLine) {
  const { report, line, projection, wasSaved, coreObservationId } = observed
  const core = projectLocalObservation(line, report, coreObservationId)
  if (!core) return writePrivateObservation(tx, observed)

  const hasTurned = wasSaved && !coreObservationId
  const id = hasTurned ? await findUnspentId(tx, 'observations', core.id) : core.id
  await insertCoreObservation(tx, { ...core, id })
  return {
    observation: { sourceKind: 'core_observation', sourceObservationId: id },
    source: { sourceKind: 'core_indicator', sourceId: identifyIndicator(line, projection) },
  } as const
}

/** By its key, or by the service's id where the key isn't known. */
export function identifyIndicator(line: ReportItem, { key }: LocalResultProjection) {
  return key || line.indicatorId || ''
}

async function writePrivateObservation(
  tx: Sql,
  { report, line, projection, wasSaved, privateObservationId, now }: ObservedLine,
) {
  const usualId = `local-private:${report.serverId}:${line.id}`
  const id =
    privateObservationId ??
    (wasSaved ? await findUnspentId(tx, 'user_lab_concept_observations', usualId) : usualId)
  // Concepts that have lost their line to a built-in indicator are deleted with the next report.
  const usualConceptId = `local-concept:${report.serverId}:${line.id}`
  const conceptId = wasSaved
    ? await findUnspentId(tx, 'user_lab_concepts', usualConceptId)
    : usualConceptId
  const { value } = projection

  await writeRows(tx, LINE_CONCEPTS, [
    {
      id: conceptId,
      displayName: line.rawName,
      normalizedName: normalizeUserMetricText(line.rawName),
      standardUnitRaw: line.unitRaw ?? null,
      valueKind: value.kind,
      statusScale: value.statusScale,
      linkedIndicatorId: line.indicatorId ?? null,
      linkedIndicatorKey: projection.key,
      matchSource: 'local_row',
      createdAt: now,
      updatedAt: now,
    },
  ])
  const observation = {
    id,
    ...describePrintedLine(line, report, now),
    normalizedValue: projection.normalizedValue,
    normalizedUnit: projection.normalizedUnit,
    normalizedReferenceLow: projection.normalizedRefLow,
    normalizedReferenceHigh: projection.normalizedRefHigh,
    ordinalValue: value.ordinalValue,
    categoryValue: value.categoryValue,
    specimenHint: line.specimenHint ?? null,
    matchSource: 'local_row',
    normalizationReason: null,
    confidence: line.matchConfidence ?? null,
  }
  await upsertPrivateObservation(tx, observation, conceptId, report.serverId, {
    numericValue: projection.rawNumericValue,
  })
  return {
    observation: { sourceKind: 'user_concept_observation', sourceObservationId: id },
    source: { sourceKind: 'user_lab_concept', sourceId: conceptId },
  } as const
}

const LINE_CONCEPTS: RecordTable<{
  id: string
  displayName: string
  normalizedName: string
  standardUnitRaw: string | null
  valueKind: string
  statusScale: string | null
  linkedIndicatorId: string | null
  linkedIndicatorKey: string | null
  matchSource: string
  createdAt: string
  updatedAt: string
}> = {
  name: 'user_lab_concepts',
  fields: {
    id: 'keeps',
    displayName: 'changes',
    normalizedName: 'changes',
    standardUnitRaw: 'changes',
    valueKind: 'changes',
    statusScale: 'changes',
    linkedIndicatorId: 'changes',
    linkedIndicatorKey: 'changes',
    matchSource: 'keeps',
    createdAt: 'keeps',
    updatedAt: 'changes',
  },
}

import { parseReportNumericValue } from '@/indicators/printed-numbers'
import { deriveNormalizedReferenceRange } from '@/indicators/reference-ranges'
import type { Sql } from '@/platform/database.types'
import {
  type LocalLabReport,
  type LocalObservation,
  type ObservationRow,
  rowToLocal,
} from '@/results/observation-records'
import type { ReportItem } from '@/results/report-item'
import { type RecordTable, writeRows } from '@/user-metrics/repository-tables'

/** One result that stands on no built-in indicator's trend, as reports and the service's archive tell it. */
export interface PrivateObservation {
  id: string
  reportItemId: string
  observedAt: string
  rawName: string
  rawValue: string | null
  rawUnit: string | null
  flagRaw: string | null
  referenceRangeRaw: string | null
  normalizedValue: number | null
  normalizedUnit: string | null
  /** With neither of the two, the printed range is read; one that is null says that there is none. */
  normalizedReferenceLow?: number | null
  normalizedReferenceHigh?: number | null
  ordinalValue: string | null
  categoryValue: string | null
  specimenHint: string | null
  sectionNameRaw: string | null
  methodRaw: string | null
  matchSource: string | null
  normalizationReason: string | null
  confidence: number | null
  hospitalName: string | null
  reportType: string | null
  createdAt: string
  updatedAt: string
}

const CORE_OBSERVATIONS: RecordTable<Omit<LocalObservation, 'reportImageUri'>> = {
  name: 'observations',
  fields: {
    id: 'keeps',
    indicatorId: 'changes',
    indicatorKey: 'changes',
    indicatorNameZh: 'changes',
    displayCategory: 'changes',
    canonicalUnit: 'changes',
    observedAt: 'changes',
    rawValue: 'changes',
    rawUnit: 'changes',
    rawFlag: 'changes',
    rawReferenceRange: 'changes',
    normalizedValue: 'changes',
    normalizedUnit: 'changes',
    normalizedRefLow: 'changes',
    normalizedRefHigh: 'changes',
    hospitalName: 'changes',
    reportType: 'changes',
    sourceReportId: 'changes',
    sourceReportItemId: 'changes',
    verificationStatus: 'changes',
    valueKind: 'changes',
    createdAt: 'changes',
  },
}

type PrivateObservationRow = Omit<
  PrivateObservation,
  'flagRaw' | 'referenceRangeRaw' | 'normalizedReferenceLow' | 'normalizedReferenceHigh'
> & {
  conceptId: string
  sourceReportId: string
  rawFlag: string | null
  rawReferenceRange: string | null
  numericValue: number | null
  normalizedRefLow: number | null
  normalizedRefHigh: number | null
}

const PRIVATE_OBSERVATIONS: RecordTable<PrivateObservationRow> = {
  name: 'user_lab_concept_observations',
  key: 'report_item_id',
  fields: {
    id: 'keeps',
    conceptId: 'changes',
    sourceReportId: 'changes',
    reportItemId: 'keeps',
    observedAt: 'changes',
    rawName: 'changes',
    rawValue: 'changes',
    rawUnit: 'changes',
    rawFlag: 'changes',
    rawReferenceRange: 'changes',
    numericValue: 'changes',
    normalizedValue: 'changes',
    normalizedUnit: 'changes',
    normalizedRefLow: 'changes',
    normalizedRefHigh: 'changes',
    ordinalValue: 'changes',
    categoryValue: 'changes',
    specimenHint: 'changes',
    sectionNameRaw: 'changes',
    methodRaw: 'changes',
    matchSource: 'changes',
    normalizationReason: 'changes',
    confidence: 'changes',
    hospitalName: 'changes',
    reportType: 'changes',
    createdAt: 'keeps',
    updatedAt: 'changes',
  },
}

export async function readCoreObservation(tx: Sql, id: string): Promise<LocalObservation | null> {
  const row = await tx.first<ObservationRow>('SELECT * FROM observations WHERE id = ?', [id])
  return row && rowToLocal(row)
}

/** Writes a result on the trend of a built-in indicator, over the one with its id if there is one. */
export function insertCoreObservation(tx: Sql, observation: LocalObservation) {
  return insertCoreObservations(tx, [observation])
}

export function insertCoreObservations(tx: Sql, observations: readonly LocalObservation[]) {
  return writeRows(tx, CORE_OBSERVATIONS, observations)
}

/** What a result of the person's own concepts takes from its report as it was printed. */
export function describePrintedLine(
  line: ReportItem,
  report: Pick<LocalLabReport, 'reportDate' | 'createdAt' | 'hospitalName' | 'reportType'>,
  now: string,
) {
  return {
    reportItemId: line.id,
    observedAt: report.reportDate || report.createdAt,
    rawName: line.rawName,
    rawValue: line.resultRaw ?? null,
    rawUnit: line.unitRaw ?? null,
    flagRaw: line.flagRaw ?? null,
    referenceRangeRaw: line.referenceRangeRaw ?? null,
    sectionNameRaw: line.sectionNameRaw ?? null,
    methodRaw: line.methodRaw ?? null,
    hospitalName: report.hospitalName,
    reportType: report.reportType,
    createdAt: now,
    updatedAt: now,
  }
}

/** Any other result, with what it belongs to. */
export interface OwnedPrivateObservation {
  observation: PrivateObservation
  conceptId: string
  reportId: string
  /** Read from the text where none is given. */
  numericValue?: number | null
}

/** Writes any other result. The line of a report has one at most, which keeps its id. */
export function upsertPrivateObservation(
  tx: Sql,
  observation: PrivateObservation,
  conceptId: string,
  reportId: string,
  options?: { numericValue: number | null },
) {
  return upsertPrivateObservations(tx, [{ observation, conceptId, reportId, ...options }])
}

export function upsertPrivateObservations(
  tx: Sql,
  observations: readonly OwnedPrivateObservation[],
) {
  return writeRows(tx, PRIVATE_OBSERVATIONS, observations.map(describePrivateRow))
}

function describePrivateRow({
  observation,
  conceptId,
  reportId,
  numericValue = parseReportNumericValue(observation.rawValue),
}: OwnedPrivateObservation): PrivateObservationRow {
  const { flagRaw, referenceRangeRaw, normalizedReferenceLow, normalizedReferenceHigh } =
    observation
  const hasRange = normalizedReferenceLow !== undefined || normalizedReferenceHigh !== undefined
  const range = hasRange
    ? { low: normalizedReferenceLow ?? null, high: normalizedReferenceHigh ?? null }
    : deriveNormalizedReferenceRange({
        ...observation,
        rawReferenceRange: referenceRangeRaw,
        rawValue: numericValue,
      })
  return {
    ...observation,
    conceptId,
    sourceReportId: reportId,
    rawFlag: flagRaw,
    rawReferenceRange: referenceRangeRaw,
    numericValue,
    normalizedRefLow: range.low,
    normalizedRefHigh: range.high,
  }
}

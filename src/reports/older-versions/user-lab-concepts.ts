import { compareTexts } from '@/indicators/collation'
import { readGrade } from '@/indicators/printed-grades'
import type { ValueKind } from '@/indicators/value-kinds'
import type { Sql } from '@/platform/database.types'
import { LAB_CONCEPTS, type UserLabConcept } from '@/reports/lab-concept-tables'
import {
  describePrintedLine,
  type PrivateObservation,
  upsertPrivateObservation,
} from '@/reports/observation-rows'
import type { LocalLabReport } from '@/results/observation-records'
import type { ReportReviewSnapshotItem } from '@/results/review-snapshot'
import { captureAccountSession } from '@/store/account-session'
import { newId, nowISO } from '@/store/ids-and-times'
import { getDb } from '@/store/local-db'
import { changeRecord } from '@/store/record-change'
import { readRows, writeRows } from '@/user-metrics/repository-tables'

/** One result of a concept, as its report printed it and in the unit that it is compared in. */
export interface UserLabConceptObservation extends Required<
  Omit<PrivateObservation, 'flagRaw' | 'referenceRangeRaw'>
> {
  conceptId: string
  sourceReportId: string
  rawFlag: string | null
  rawReferenceRange: string | null
  /** In the printed unit. */
  numericValue: number | null
}

const OBSERVATIONS = `
  SELECT id, concept_id AS conceptId, source_report_id AS sourceReportId,
    report_item_id AS reportItemId, observed_at AS observedAt, raw_name AS rawName,
    raw_value AS rawValue, raw_unit AS rawUnit, raw_flag AS rawFlag,
    raw_reference_range AS rawReferenceRange, numeric_value AS numericValue,
    normalized_value AS normalizedValue, normalized_unit AS normalizedUnit,
    normalized_ref_low AS normalizedReferenceLow, normalized_ref_high AS normalizedReferenceHigh,
    ordinal_value AS ordinalValue, category_value AS categoryValue, specimen_hint AS specimenHint,
    section_name_raw AS sectionNameRaw, method_raw AS methodRaw, match_source AS matchSource,
    normalization_reason AS normalizationReason, confidence, hospital_name AS hospitalName,
    report_type AS reportType, created_at AS createdAt, updated_at AS updatedAt
  FROM user_lab_concept_observations`

const KINDS_OF_COMPONENTS = {
  qual: 'ordinal',
  text: 'text',
  titer: 'categorical',
  quant: 'numeric',
} as const

/** A first guess for a concept that the person makes; stored results go by `classifySnapshotValue`. */
export function classifyValueKind(
  item: Pick<ReportReviewSnapshotItem, 'componentKind' | 'resultNumeric' | 'resultRaw'>,
): ValueKind {
  if (item.componentKind) return KINDS_OF_COMPONENTS[item.componentKind]
  if (item.resultNumeric != null) return 'numeric'
  const result = item.resultRaw?.trim() ?? ''
  if (readGrade(result) !== null) return 'ordinal'
  return result && result.length <= 20 ? 'categorical' : 'text'
}

export function normalizeUserLabConceptName(name: string) {
  return name.toLowerCase().replace(/\s+/g, '')
}

/** Whether the service's concept may take over one of the phone's: only if both print the same unit. */
export function privateUnitsCompatible(
  unit: string | null | undefined,
  other: string | null | undefined,
) {
  return (unit?.trim() || null) === (other?.trim() || null)
}

export type UserLabConceptInput = Pick<UserLabConcept, 'displayName'> &
  Partial<Omit<UserLabConcept, 'createdAt' | 'updatedAt'>>

/** Adds a concept, or replaces the one with the id: what the input doesn't tell is cleared. */
export async function saveUserLabConcept(input: UserLabConceptInput): Promise<UserLabConcept> {
  const displayName = input.displayName.trim()
  if (!displayName) throw new Error('USER_LAB_CONCEPT_NAME_REQUIRED')
  return changeRecord(captureAccountSession(), async (tx) => {
    const [saved] = input.id ? await readRows(tx, LAB_CONCEPTS, [input.id]) : []
    if (input.id && !saved) throw new Error('USER_LAB_CONCEPT_NOT_FOUND')
    const now = nowISO()
    const concept: UserLabConcept = {
      serverConceptId: null,
      standardUnitRaw: null,
      specimenHint: null,
      valueKind: 'numeric',
      statusScale: null,
      linkedIndicatorId: null,
      linkedIndicatorKey: null,
      matchSource: null,
      matchReason: null,
      isArchived: false,
      ...input,
      id: input.id ?? newId(),
      displayName,
      normalizedName: input.normalizedName?.trim() || normalizeUserLabConceptName(displayName),
      createdAt: saved?.createdAt ?? now,
      updatedAt: now,
    }
    await writeRows(tx, LAB_CONCEPTS, [concept])
    return concept
  })
}

export function createUserLabConceptFromSnapshotItem(
  item: ReportReviewSnapshotItem,
  overrides: Partial<Omit<UserLabConceptInput, 'id'>> = {},
) {
  return saveUserLabConcept({
    displayName: item.rawName,
    standardUnitRaw: item.unitRaw ?? null,
    specimenHint: item.specimenHint ?? null,
    valueKind: classifyValueKind(item),
    linkedIndicatorKey: item.indicatorKey ?? null,
    ...overrides,
  })
}

/** Makes the line a result of the concept, and of no other. It stays where it is on trends. */
export async function assignSnapshotItemToUserLabConcept({
  conceptId,
  report,
  item,
}: {
  conceptId: string
  report: Pick<
    LocalLabReport,
    'id' | 'serverId' | 'reportDate' | 'createdAt' | 'hospitalName' | 'reportType'
  >
  item: ReportReviewSnapshotItem
}) {
  const now = nowISO()
  const observation = {
    id: newId(),
    ...describePrintedLine(item, report, now),
    normalizedValue: item.resultNumeric ?? null,
    normalizedUnit: item.unitRaw ?? null,
    normalizedReferenceLow: item.referenceLow ?? null,
    normalizedReferenceHigh: item.referenceHigh ?? null,
    ordinalValue: null,
    categoryValue: null,
    specimenHint: item.specimenHint ?? null,
    matchSource: 'user_confirmed',
    normalizationReason: null,
    confidence: null,
  }
  return changeRecord(captureAccountSession(), async (tx) => {
    await tx.run(
      `UPDATE user_metric_memberships SET source_observation_id = ?, updated_at = ?
        WHERE source_kind = 'user_concept_observation' AND source_observation_id = (
          SELECT id FROM user_lab_concept_observations WHERE report_item_id = ?)`,
      [observation.id, now, item.id],
    )
    await deleteObservationOf(tx, item.id)
    const reportId = report.serverId || report.id
    await upsertPrivateObservation(tx, observation, conceptId, reportId, {
      numericValue: item.resultNumeric ?? null,
    })
    await tx.run('UPDATE user_lab_concepts SET updated_at = ? WHERE id = ?', [now, conceptId])
    const saved = await tx.first<UserLabConceptObservation>(`${OBSERVATIONS} WHERE id = ?`, [
      observation.id,
    ])
    return saved!
  })
}

export async function removeSnapshotItemFromUserLabConcept(reportItemId: string) {
  await changeRecord(captureAccountSession(), async (tx) => {
    await tx.run(
      `DELETE FROM user_metric_memberships
        WHERE source_kind = 'user_concept_observation' AND source_observation_id = (
          SELECT id FROM user_lab_concept_observations WHERE report_item_id = ?)`,
      [reportItemId],
    )
    await deleteObservationOf(tx, reportItemId)
  })
}

function deleteObservationOf(tx: Sql, reportItemId: string) {
  return tx.run('DELETE FROM user_lab_concept_observations WHERE report_item_id = ?', [
    reportItemId,
  ])
}

/** The one that was changed last comes first. */
export async function listUserLabConcepts(includeArchived = false) {
  const concepts = await readRows(await getDb(), LAB_CONCEPTS)
  return concepts
    .filter(({ isArchived }) => includeArchived || !isArchived)
    .sort(
      (one, other) =>
        compareTexts(other.updatedAt, one.updatedAt) ||
        compareTexts(other.createdAt, one.createdAt),
    )
}

/** The oldest first. */
export async function listUserLabConceptObservations(conceptId: string) {
  const db = await getDb()
  return db.all<UserLabConceptObservation>(
    `${OBSERVATIONS} WHERE concept_id = ? ORDER BY observed_at, created_at`,
    [conceptId],
  )
}

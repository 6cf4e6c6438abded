import { compareTexts } from '@/indicators/collation'
import { normalizeMethod, normalizeName } from '@/indicators/printed-names'
import { isSameUnit } from '@/indicators/same-unit'
import { specimenFamily, specimenFromReportType } from '@/indicators/specimens'
import { unitKey } from '@/indicators/unit-key'
import {
  classifySnapshotValue,
  type SnapshotValueClassification,
} from '@/indicators/value-classification'
import type { Sql } from '@/platform/database.types'
import {
  aliasCompatible,
  conceptCompatible,
  type LabConceptProbe,
  unitsCompatible,
} from '@/reports/lab-concept-matching'
import {
  LAB_CONCEPT_ALIASES,
  LAB_CONCEPTS,
  type UserLabConcept,
  type UserLabConceptAlias,
} from '@/reports/lab-concept-tables'
import {
  describePrintedLine,
  type OwnedPrivateObservation,
  upsertPrivateObservations,
} from '@/reports/observation-rows'
import { removeOrphanedUserLabConcepts } from '@/reports/report-deletion'
import { projectLocalResult, withPrintedNumber } from '@/reports/result-projection'
import type { LocalLabReport } from '@/results/observation-records'
import { readLineRange } from '@/results/printed-line'
import type { ReportReviewSnapshot, ReportReviewSnapshotItem } from '@/results/review-snapshot'
import { newId, nowISO } from '@/store/ids-and-times'
import { idsOf } from '@/store/row-look-up'
import { readRows, selectRows, writeRows } from '@/user-metrics/repository-tables'

/** A saved report with its reviewed lines. */
export interface ReportSource extends Pick<
  LocalLabReport,
  'id' | 'hospitalName' | 'reportDate' | 'reportType' | 'createdAt'
> {
  /** Null for a report that the service never had. */
  serverId: string | null
  snapshot: ReportReviewSnapshot
}

const CONCEPTS_AT_A_TIME = 20

/** By which its results name the report. */
function reportKeyOf({ serverId, id }: ReportSource) {
  return serverId ?? id
}

/** Whether the result of the line belongs on the trend of a built-in indicator. */
export function feedsCoreTrend({
  indicatorId,
  indicator,
  isPreferredForCoreTrend,
}: ReportReviewSnapshotItem) {
  return Boolean(indicatorId) && indicator?.trendable !== false && isPreferredForCoreTrend !== false
}

/**
 * Gives every line that belongs on no built-in indicator's trend its result among the person's own concepts,
 * which are found by what is printed, or else made. Replacing reports takes away the results of lines that
 * are gone, for which those of kept lines aren't taken. Resolves to the number of results.
 */
export async function upsertPrivateSnapshotRows(
  tx: Sql,
  reports: readonly ReportSource[],
  {
    replaceReports = false,
    keptLineIds = [],
  }: { replaceReports?: boolean; keptLineIds?: readonly string[] } = {},
) {
  const results: PrivateResult[] = []
  for (const report of reports) {
    const coreLineIds = new Set((await readCoreResults(tx, report)).map(({ lineId }) => lineId))
    for (const line of report.snapshot.items) {
      // Core results of earlier versions may not tell of which line they are; in a replaced report all do.
      const isCore = coreLineIds.has(line.id) || (!replaceReports && feedsCoreTrend(line))
      const result = isCore ? null : readPrivateResult(report, line)
      if (result) results.push(result)
    }
  }
  const left = replaceReports ? await leaveConcepts(tx, reports, results, keptLineIds) : []
  const known = await readKnownConcepts(tx, results)
  const observations: OwnedPrivateObservation[] = []
  for (const result of results) observations.push(await describeObservation(tx, known, result))
  await upsertPrivateObservations(tx, observations)
  if (replaceReports) await removeOrphanedUserLabConcepts(tx, left)
  return results.length
}

/**
 * What leads to the person's own concepts under the names of the results, and these concepts. Both lists grow
 * while results are placed.
 */
async function readKnownConcepts(tx: Sql, results: readonly PrivateResult[]) {
  const names = new Set(results.map(({ probe }) => probe.normalizedName))
  const aliases = await selectRows(
    tx,
    LAB_CONCEPT_ALIASES,
    'WHERE normalized_alias IN (SELECT value FROM json_each(?)) ORDER BY created_at, rowid',
    [JSON.stringify([...names])],
  )
  const ids = aliases.map(({ conceptId }) => conceptId)
  return { aliases, concepts: await readRows(tx, LAB_CONCEPTS, ids) }
}

type KnownConcepts = Awaited<ReturnType<typeof readKnownConcepts>>

interface CoreResult {
  id: string
  indicatorId: string | null
  lineId: string | null
  kind: string
  resultRaw: string | null
  normalizedValue: number | null
}

/** The report's results on trends of built-in indicators. Those of early versions name the row itself. */
export function readCoreResults(tx: Sql, { id, serverId }: ReportSource) {
  return tx.all<CoreResult>(
    `SELECT id, indicator_id AS indicatorId, source_report_item_id AS lineId, value_kind AS kind,
        raw_value AS resultRaw, normalized_value AS normalizedValue
      FROM observations
      WHERE source_report_id IN (?, ?)`,
    [id, serverId],
  )
}

interface PrivateResult {
  report: ReportSource
  line: ReportReviewSnapshotItem
  value: SnapshotValueClassification
  probe: LabConceptProbe
}

/** Null for a line that says nothing. */
function readPrivateResult(
  report: ReportSource,
  line: ReportReviewSnapshotItem,
): PrivateResult | null {
  const normalizedName = normalizeName(line.canonicalName || line.rawName)
  if (!line.rawName.trim() || !line.resultRaw?.trim() || !normalizedName) return null
  const value = classifySnapshotValue(withPrintedNumber(line))
  const probe = {
    normalizedName,
    specimenHint: line.specimenHint || specimenFromReportType(report.reportType),
    valueKind: value.kind,
    statusScale: value.statusScale,
    standardUnitRaw: (value.kind === 'numeric' && line.unitRaw?.trim()) || null,
    linkedIndicatorId: line.indicatorId || null,
  }
  return { report, line, value, probe }
}

/** Deletes the results of lines that are gone, and tells which concepts the reports had results of until now. */
async function leaveConcepts(
  tx: Sql,
  reports: readonly ReportSource[],
  results: readonly PrivateResult[],
  keptLineIds: readonly string[],
) {
  const ofReports = 'source_report_id IN (SELECT value FROM json_each(?1))'
  const reportKeys = JSON.stringify(reports.map(reportKeyOf))
  const left = await tx.all<{ id: string }>(
    `SELECT DISTINCT concept_id AS id FROM user_lab_concept_observations WHERE ${ofReports}`,
    [reportKeys],
  )
  await tx.run(
    `DELETE FROM user_lab_concept_observations
      WHERE ${ofReports} AND report_item_id NOT IN (SELECT value FROM json_each(?2))`,
    [reportKeys, JSON.stringify([...keptLineIds, ...results.map(({ line }) => line.id)])],
  )
  return idsOf(left)
}

async function describeObservation(
  tx: Sql,
  known: KnownConcepts,
  result: PrivateResult,
): Promise<OwnedPrivateObservation> {
  const { report, line, value, probe } = result
  const { concept, source } = await findPlace(tx, known, result)
  return {
    observation: {
      id: newId(),
      ...describePrintedLine(line, report, nowISO()),
      ...(report.snapshot.version === 7 ? readAsToday(line) : readAsConcept(concept, result)),
      ordinalValue: value.ordinalValue,
      categoryValue: value.categoryValue,
      specimenHint: probe.specimenHint,
      matchSource: source,
      normalizationReason: value.reason,
      confidence: value.confidence,
    },
    conceptId: concept.id,
    reportId: reportKeyOf(report),
    numericValue: value.numericValue,
  }
}

/** What today's saves compare the result by. */
function readAsToday(line: ReportReviewSnapshotItem) {
  const projection = projectLocalResult(line)
  return {
    normalizedValue: projection.normalizedValue,
    normalizedUnit: projection.normalizedUnit,
    normalizedReferenceLow: projection.normalizedRefLow,
    normalizedReferenceHigh: projection.normalizedRefHigh,
  }
}

function readAsConcept({ standardUnitRaw }: UserLabConcept, { line, value }: PrivateResult) {
  const isInItsUnit = isSameUnit(standardUnitRaw, line.unitRaw)
  const range = isInItsUnit && value.kind === 'numeric' ? readRange(line) : null
  return {
    normalizedValue: value.numericValue,
    normalizedUnit: isInItsUnit ? value.normalizedUnit : null,
    normalizedReferenceLow: range?.low ?? null,
    normalizedReferenceHigh: range?.high ?? null,
  }
}

/** As printed: the bounds beside it stay as they came when the person corrects the text. */
function readRange(line: ReportReviewSnapshotItem) {
  const printed = readLineRange(line)
  const isKnown = printed.low !== null || printed.high !== null
  return isKnown ? printed : { low: line.referenceLow, high: line.referenceHigh }
}

/** The concept that the result belongs to, and how that is known. */
async function findPlace(tx: Sql, known: KnownConcepts, result: PrivateResult) {
  const { probe } = result
  const conceptOf = (alias?: UserLabConceptAlias) =>
    known.concepts.find(({ id }) => id === alias?.conceptId)
  const alias = known.aliases.find(
    (one) =>
      aliasCompatible(one, probe) &&
      // Its concept may have got a unit since.
      unitsCompatible(conceptOf(one)?.standardUnitRaw ?? null, probe),
  )
  const concept = conceptOf(alias) ?? (await findOldestConcept(tx, known, probe))
  const place = concept
    ? { concept, source: alias?.source ?? 'migration_exact' }
    : { concept: await addConcept(tx, known, result), source: 'migration_snapshot' }
  await completeConcept(tx, place.concept, probe)
  if (!alias) await addAlias(tx, known, result, place)
  return place
}

/** Each report that was saved may have brought a concept of the same name, so they are read a few at a time. */
async function findOldestConcept(tx: Sql, known: KnownConcepts, probe: LabConceptProbe) {
  const findAmong = async (column: string, value: string | null) => {
    for (let start = 0; value; start += CONCEPTS_AT_A_TIME) {
      const some = await selectRows(
        tx,
        LAB_CONCEPTS,
        `WHERE ${column} = ? ORDER BY created_at, rowid LIMIT ${CONCEPTS_AT_A_TIME} OFFSET ?`,
        [value, start],
      )
      const concept = some.find((one) => conceptCompatible(one, probe))
      if (concept || some.length < CONCEPTS_AT_A_TIME) return concept
    }
    return undefined
  }
  const [concept] = [
    await findAmong('normalized_name', probe.normalizedName),
    await findAmong('linked_indicator_id', probe.linkedIndicatorId),
  ]
    .filter((one) => one !== undefined)
    .sort((one, other) => compareTexts(one.createdAt, other.createdAt))
  const present = known.concepts.find(({ id }) => id === concept?.id)
  if (concept && !present) known.concepts.push(concept)
  return present ?? concept
}

async function addConcept(tx: Sql, known: KnownConcepts, { line, value, probe }: PrivateResult) {
  const now = nowISO()
  const concept: UserLabConcept = {
    ...probe,
    id: newId(),
    serverConceptId: null,
    displayName: line.rawName,
    linkedIndicatorKey: null,
    matchSource: 'migration_snapshot',
    matchReason: value.reason,
    isArchived: false,
    createdAt: now,
    updatedAt: now,
  }
  await writeRows(tx, LAB_CONCEPTS, [concept])
  known.concepts.push(concept)
  return concept
}

/** Takes over what the concept doesn't know yet. */
async function completeConcept(tx: Sql, concept: UserLabConcept, probe: LabConceptProbe) {
  const standardUnitRaw = concept.standardUnitRaw || probe.standardUnitRaw
  const linkedIndicatorId = concept.linkedIndicatorId || probe.linkedIndicatorId
  const isComplete =
    concept.standardUnitRaw === standardUnitRaw && concept.linkedIndicatorId === linkedIndicatorId
  if (isComplete) return
  Object.assign(concept, { standardUnitRaw, linkedIndicatorId, updatedAt: nowISO() })
  await writeRows(tx, LAB_CONCEPTS, [concept])
}

/** Lets further lines like this one find the concept. */
async function addAlias(
  tx: Sql,
  known: KnownConcepts,
  { report, line, value, probe }: PrivateResult,
  { concept, source }: { concept: UserLabConcept; source: string },
) {
  const now = nowISO()
  const alias: UserLabConceptAlias = {
    id: newId(),
    serverMappingId: null,
    conceptId: concept.id,
    matchKey: localMatchKey(probe, line),
    normalizedAlias: probe.normalizedName,
    specimenFamily: specimenFamily(probe.specimenHint),
    valueKind: probe.valueKind,
    unitKey: unitKey(line.unitRaw),
    hospitalName: report.hospitalName,
    reportType: report.reportType,
    sectionNameRaw: line.sectionNameRaw ?? null,
    methodRaw: line.methodRaw ?? null,
    source,
    reason: value.reason,
    createdAt: now,
    updatedAt: now,
  }
  await writeRows(tx, LAB_CONCEPT_ALIASES, [alias])
  known.aliases.push(alias)
}

function localMatchKey(probe: LabConceptProbe, line: ReportReviewSnapshotItem) {
  return [
    'migration',
    probe.normalizedName,
    specimenFamily(probe.specimenHint) ?? 'specimen:unknown',
    probe.valueKind,
    unitKey(line.unitRaw) ?? 'unit:none',
    normalizeMethod(line.methodRaw) ?? 'method:none',
  ].join('|')
}

import type { Sql } from '@/platform/database.types'
import type { EmbeddedIndicator, ReportItem } from '@/results/report-item'
import type { AccountSession } from '@/store/account-session'
import { nowISO } from '@/store/ids-and-times'
import { changeRecord } from '@/store/record-change'

/** Makes the lines of a report again from its results, and keeps them. */
export async function rebuildLostSnapshot(
  session: AccountSession,
  localId: string,
  reportId: string,
) {
  await changeRecord(session, async (tx) => {
    const items = await readLinesOfResults(tx, localId, reportId)
    await tx.run('UPDATE lab_reports SET review_snapshot_json = ? WHERE id = ?', [
      JSON.stringify({ version: 5, reportId, savedAt: nowISO(), items }),
      localId,
    ])
  })
}

interface ResultRow {
  id: string
  isCore: number
  indicatorId: string | null
  indicatorKey: string | null
  name: string
  value: string | null
  unit: string | null
  referenceRange: string | null
  flag: string | null
  canonicalUnit: string | null
  displayCategory: string | null
  valueKind: string | null
  specimenHint: string | null
  sectionNameRaw: string | null
  methodRaw: string | null
  matchReason: string | null
}

/** A line may have a result on a built-in indicator's trend beside one on the person's own: the first tells more. */
async function readLinesOfResults(tx: Sql, localId: string, reportId: string) {
  const results = await tx.all<ResultRow>(
    `SELECT source_report_item_id AS id, 1 AS isCore, indicator_id AS indicatorId,
        indicator_key AS indicatorKey, indicator_name_zh AS name, raw_value AS value,
        raw_unit AS unit, raw_reference_range AS referenceRange, raw_flag AS flag,
        canonical_unit AS canonicalUnit, display_category AS displayCategory,
        value_kind AS valueKind, NULL AS specimenHint, NULL AS sectionNameRaw, NULL AS methodRaw,
        NULL AS matchReason, rowid AS position
      FROM observations
      WHERE source_report_id IN (?1, ?2) AND source_report_item_id IS NOT NULL
      UNION ALL
      SELECT report_item_id, 0, linked_indicator_id, linked_indicator_key, raw_name, raw_value,
        raw_unit, raw_reference_range, raw_flag, standard_unit_raw, NULL, value_kind,
        result.specimen_hint, section_name_raw, method_raw, match_reason, result.rowid
      FROM user_lab_concept_observations AS result
      LEFT JOIN user_lab_concepts AS concept ON concept.id = concept_id
      WHERE source_report_id IN (?1, ?2)
      ORDER BY isCore DESC, position`,
    [reportId, localId],
  )
  const lines = new Map<string, ReportItem>()
  for (const result of results) {
    if (!lines.has(result.id)) lines.set(result.id, lineOf(result, reportId))
  }
  return [...lines.values()]
}

function lineOf(result: ResultRow, reportId: string): ReportItem {
  const { id, indicatorId, name } = result
  return {
    id,
    reportId,
    indicatorId,
    rawName: name,
    rawAbbreviation: null,
    canonicalName: name,
    resultRaw: result.value,
    resultNumeric: null,
    unitRaw: result.unit,
    referenceRangeRaw: result.referenceRange,
    referenceLow: null,
    referenceHigh: null,
    flagRaw: result.flag,
    verificationStatus: 'verified',
    matchConfidence: null,
    specimenHint: result.specimenHint,
    sectionNameRaw: result.sectionNameRaw,
    methodRaw: result.methodRaw,
    matchReason: result.matchReason,
    isPreferredForCoreTrend: true,
    trendAssignmentMode: 'automatic',
    // Results on a trend of the built-in catalogue may have no id at the service.
    indicator: indicatorId || result.indicatorKey ? indicatorOf(result) : null,
  }
}

function indicatorOf(result: ResultRow): EmbeddedIndicator {
  return {
    key: result.indicatorKey ?? '',
    displayNameZh: result.name,
    displayNameEn: '',
    abbreviation: null,
    canonicalUnit: result.canonicalUnit,
    displayCategory: result.displayCategory,
    trendable: result.isCore === 1,
    valueType: result.valueKind,
    projectKey: null,
    trendRole: null,
  }
}

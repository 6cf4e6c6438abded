import type { Database } from '@/platform/database.types'
import { receiveLocalMaterial, saveLocalMaterial } from '@/reports/papers/material-store'
import type { LabReportHeader } from '@/results/lab-report-data'
import type { ReportItem } from '@/results/report-item'

/** A line on the trend of a built-in indicator. */
export const crp: ReportItem = {
  id: 'crp',
  reportId: 'report',
  rawName: 'C反应蛋白',
  indicatorKey: 'crp',
  resultRaw: '5.6',
  resultNumeric: 5.6,
  unitRaw: 'mg/L',
  referenceRangeRaw: '0-8',
  verificationStatus: 'verified',
}
/** A line on one of the person's own. */
export const iron: ReportItem = {
  id: 'iron',
  reportId: 'report',
  rawName: '血清铁',
  resultRaw: '12',
  resultNumeric: 12,
  unitRaw: 'μmol/L',
  verificationStatus: 'verified',
}

/** Saves a report as the person does who has reviewed it. */
export async function saveReviewedReport(
  items: readonly ReportItem[],
  header: Partial<LabReportHeader> = {},
) {
  const report = {
    id: 'report',
    hospitalName: '云汀医院',
    collectedAt: '2026-01-05',
    createdAt: '2026-01-06T08:00:00.000Z',
    ...header,
  }
  const data = { report, items: [...items] }
  await receiveLocalMaterial({
    protocol: 'local_material_v1',
    kind: 'lab_report',
    sourceId: report.id,
    sourceVersion: null,
    data,
    image: null,
  })
  // What is received again changes nothing that is kept.
  await saveLocalMaterial('lab_report', report.id, data)
}

/** Each result with its place on a trend; what a list or chart would find. */
export function readResults(db: Database) {
  return db.all<{ line: string; id: string; trend: string; lane: string }>(`
    SELECT line, kind, result.id, value, normalized, unit, kindOfValue, link.group_id AS trend,
      membership.metric_id AS lane, assigned_by AS assignedBy
    FROM (
      SELECT 'core' AS kind, 'core_observation' AS sourceKind, id, source_report_item_id AS line,
        raw_value AS value, normalized_value AS normalized, normalized_unit AS unit,
        value_kind AS kindOfValue
      FROM observations
      UNION ALL
      SELECT 'private', 'user_concept_observation', id, report_item_id, raw_value, normalized_value,
        normalized_unit, NULL
      FROM user_lab_concept_observations
    ) AS result
    LEFT JOIN user_metric_memberships AS membership
      ON source_kind = sourceKind AND source_observation_id = result.id
    LEFT JOIN user_metric_group_series_links AS link ON link.metric_id = membership.metric_id
    ORDER BY line, kind`)
}

import { normalizeUserMetricText } from '@/indicators/user-metric-text'
import type { MaterialData, MaterialKind } from '@/reports/papers/material-records'
import { receiveLocalMaterial, saveLocalMaterial } from '@/reports/papers/material-store'
import type { LabReportMaterialData } from '@/results/lab-report-data'
import type { ReportItem } from '@/results/report-item'
import { type AccountSession, assertAccountSession } from '@/store/account-session'
import { getDb } from '@/store/local-db'

export type Paper = {
  [Kind in MaterialKind]: { kind: Kind; sourceId: string; data: MaterialData[Kind] }
}[MaterialKind]

/** Saves the paper as the person does who has looked it through. */
export async function savePaper(session: AccountSession, paper: Paper, imageUri: string | null) {
  // Both take the account that is selected when they are called.
  assertAccountSession(session)
  await receiveLocalMaterial(
    { protocol: 'local_material_v1', ...paper, sourceVersion: null, image: null },
    imageUri,
  )
  assertAccountSession(session)
  await saveLocalMaterial(paper.kind, paper.sourceId)
  assertAccountSession(session)
}

/** Saves reports in their order, so that a test outside the catalogue joins the trend of its name. */
export function createReportSaver(session: AccountSession) {
  const trendByName = new Map<string, string>()

  return async function saveReport(
    { report, items }: LabReportMaterialData,
    imageUri: string | null,
  ) {
    const data = { report, items: items.map(joinTrendOfName) }
    await savePaper(session, { kind: 'lab_report', sourceId: report.id, data }, imageUri)
    if (items.some(startsTrend)) await learnTrends(report.id)
  }

  /** Reviewing a report offers that trend, and the person agrees. */
  function joinTrendOfName(line: ReportItem): ReportItem {
    const trend = line.indicatorKey ? undefined : trendByName.get(nameOf(line))
    if (!trend) return line
    return { ...line, trendAssignmentMode: 'existing', trendTargetMetricId: trend }
  }

  function startsTrend(line: ReportItem) {
    return !line.indicatorKey && !trendByName.has(nameOf(line))
  }

  async function learnTrends(reportId: string) {
    const db = await getDb()
    const started = await db.all<{ name: string; trend: string }>(
      `SELECT raw_name AS name, metric_id AS trend
        FROM user_lab_concept_observations AS result
        JOIN user_metric_memberships ON source_observation_id = result.id
        WHERE result.source_report_id = ?`,
      [reportId],
    )
    for (const { name, trend } of started) trendByName.set(normalizeUserMetricText(name), trend)
  }
}

const nameOf = ({ rawName }: ReportItem) => normalizeUserMetricText(rawName)

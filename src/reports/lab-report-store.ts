import type { Sql } from '@/platform/database.types'
import { insertCoreObservations } from '@/reports/observation-rows'
import { writeReportHeader } from '@/reports/report-writer'
import {
  type LabReportRow,
  type LocalLabReport,
  type LocalObservation,
  type ObservationRow,
  rowToLocal,
  rowToReport,
} from '@/results/observation-records'
import { parseReportReviewSnapshot, type ReportReviewSnapshot } from '@/results/review-snapshot'
import { markCloudBackupAssetsDirty } from '@/store/backup-signals'
import { newId, nowISO } from '@/store/ids-and-times'
import { getCurrentUserId, getDb } from '@/store/local-db'

export async function getLocalLabReportByServerId(serverId: string) {
  return readLabReport(await getDb(), serverId)
}

export async function readLabReport(db: Sql, serverId: string): Promise<LocalLabReport | null> {
  const row = await db.first<LabReportRow>('SELECT * FROM lab_reports WHERE server_id = ?', [
    serverId,
  ])
  return row && rowToReport(row)
}

/** Newest first. */
export async function listLocalLabReports() {
  const db = await getDb()
  const rows = await db.all<LabReportRow>('SELECT * FROM lab_reports ORDER BY created_at DESC')
  return rows.map(rowToReport)
}

/** A report as lists show it: without its reviewed lines, which take megabytes for all reports together. */
export interface ListedLabReport extends Omit<LocalLabReport, 'reviewSnapshotJson'> {
  observationCount: number
}

/** Newest first. Counted as `getLocalReportDisplayItemCount` does it. */
export async function listLocalLabReportsWithCounts() {
  const db = await getDb()
  return db.all<ListedLabReport>(
    `SELECT id, server_id AS serverId, image_uri AS imageUri, hospital_name AS hospitalName,
        report_date AS reportDate, report_type AS reportType, department_name AS departmentName,
        doctor_name AS doctorName, status, created_at AS createdAt,
        max(
          (SELECT count(*) FROM observations WHERE source_report_id = server_id),
          coalesce(${REVIEWED_LINE_COUNT}, 0)
        ) AS observationCount
      FROM lab_reports
      ORDER BY created_at DESC`,
  )
}

/** Null where `parseReportReviewSnapshot` can't read the lines either. */
const REVIEWED_LINE_COUNT = `
  CASE WHEN json_valid(review_snapshot_json) THEN
    CASE WHEN review_snapshot_json ->> 'version' BETWEEN 1 AND 7
      THEN json_array_length(review_snapshot_json, '$.items')
    END
  END`

/** Lines without a result on a built-in indicator's trend count too, where the report tells of them. */
export function getLocalReportDisplayItemCount(
  { reviewSnapshotJson }: Pick<LocalLabReport, 'reviewSnapshotJson'>,
  observationCount: number,
) {
  const snapshot = parseReportReviewSnapshot(reviewSnapshotJson)
  return Math.max(observationCount, snapshot?.items.length ?? 0)
}

/** The report's results on trends of built-in indicators, by name. */
export async function listLocalObservationsByReport(serverId: string) {
  const db = await getDb()
  const rows = await db.all<ObservationRow>(
    'SELECT * FROM observations WHERE source_report_id = ? ORDER BY indicator_name_zh',
    [serverId],
  )
  return rows.map(rowToLocal)
}

export type NewLabReport = Pick<LocalLabReport, 'serverId'> &
  Partial<Omit<LocalLabReport, 'status' | 'createdAt' | 'reviewSnapshotJson'>> & {
    reviewSnapshot?: ReportReviewSnapshot | string | null
  }

/** Saves the report alone; its lines get their results when it is rebuilt from them. */
export async function saveLabReport(report: NewLabReport) {
  const { serverId, imageUri = null, reviewSnapshot = null } = report
  const db = await getDb()
  const header = {
    id: report.id ?? newId(),
    serverId,
    imageUri,
    hospitalName: report.hospitalName ?? null,
    departmentName: report.departmentName ?? null,
    doctorName: report.doctorName ?? null,
    reportDate: report.reportDate ?? null,
    reportType: report.reportType ?? null,
    createdAt: nowISO(),
  }
  const isText = reviewSnapshot === null || typeof reviewSnapshot === 'string'
  await writeReportHeader(db, header, isText ? reviewSnapshot : JSON.stringify(reviewSnapshot))
  if (imageUri) markCloudBackupAssetsDirty(getCurrentUserId(), imageUri)
  return (await readLabReport(db, serverId))!
}

/** Without an image, the report keeps the one that it has. */
export async function updateLocalLabReportImage(serverId: string, imageUri: string | null) {
  if (!imageUri) return
  const db = await getDb()
  await db.run('UPDATE lab_reports SET image_uri = ? WHERE server_id = ?', [imageUri, serverId])
  markCloudBackupAssetsDirty(getCurrentUserId(), imageUri)
}

/** Stores the reviewed lines alone, for a caller that sees to their results. */
export async function updateLocalReportReviewSnapshot(
  serverId: string,
  snapshot: ReportReviewSnapshot,
) {
  const db = await getDb()
  await db.run('UPDATE lab_reports SET review_snapshot_json = ? WHERE server_id = ?', [
    JSON.stringify(snapshot),
    serverId,
  ])
  return readLabReport(db, serverId)
}

export async function bulkSaveObservations(observations: readonly LocalObservation[]) {
  await insertCoreObservations(await getDb(), observations)
}

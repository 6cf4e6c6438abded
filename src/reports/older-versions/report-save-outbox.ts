import { clock } from '@/platform/clock'
import type { Sql } from '@/platform/database.types'
import { changeSavedReports } from '@/reports/report-change'
import { deleteReportObservations } from '@/reports/report-writer'
import type { LabReportHeader } from '@/results/lab-report-data'
import type { ReportItem } from '@/results/report-item'
import type { ReportReviewSnapshot } from '@/results/review-snapshot'
import { assertAccountSession, captureAccountSession } from '@/store/account-session'
import { withCloudBackupDeletionIntent } from '@/store/deletion-intents'
import { newId, nowISO } from '@/store/ids-and-times'
import { getCurrentUserId, getDb } from '@/store/local-db'
import { changeRecord } from '@/store/record-change'

// Earlier versions kept a reviewed report in the state "pending_sync" and sent it to the service through this
// outbox. Today's saves don't pass through it, and `migrateLegacyReportSaves` empties it.

export type ReportSaveState =
  | 'pending_server'
  /** The service has answered, and what it made of the report is to be stored. */
  | 'pending_archive'
  /** The service is to hear that it was stored. */
  | 'pending_ack'
  | 'pending_delete'
  /** It failed, and the person has to look at it. */
  | 'needs_attention'

/** What the person saved. A deletion may have nothing but the id. */
export interface ReportSaveRequest {
  reportId: string
  report: ReportSaveHeader
  reviewSnapshot: ReportReviewSnapshot
  reviewItems: ReportItem[]
  /** Where the image lies at the service, while the phone has yet to fetch it. */
  imageRecovery?: { serverPath: string }
}

export interface ReportSaveHeader extends Partial<LabReportHeader> {
  imageUri: string | null
  /** A calendar date. */
  reportDate: string | null
}

/** A row of `report_save_outbox`. */
export interface ReportSaveOutboxRow {
  report_id: string
  client_save_id: string
  request_json: string
  server_response_json: string | null
  state: ReportSaveState
  attempts: number
  next_attempt_at: string | null
  last_error_code: string | null
  created_at: string
  updated_at: string
}

export interface ReportSaveOutboxEntry {
  reportId: string
  /** A newer save of the same report has another one. */
  clientSaveId: string
  request: ReportSaveRequest
  serverResponseJson: string | null
  state: ReportSaveState
  /** Those that failed. */
  attempts: number
  /** Null for at once. */
  nextAttemptAt: string | null
  lastErrorCode: string | null
  createdAt: string
  updatedAt: string
}

/** After each failure; the last one stands for all further ones. */
const RETRY_WAITS_SECONDS = [2, 10, 30, 120, 600, 900] as const

const WHERE_SAVE = 'WHERE report_id = ? AND client_save_id = ?'

export async function getReportSaveOutboxEntry(reportId: string) {
  return readEntry(await getDb(), reportId)
}

async function readEntry(db: Sql, reportId: string) {
  const row = await db.first<ReportSaveOutboxRow>(
    'SELECT * FROM report_save_outbox WHERE report_id = ?',
    [reportId],
  )
  return row && rowToEntry(row)
}

function rowToEntry(row: ReportSaveOutboxRow): ReportSaveOutboxEntry {
  return {
    reportId: row.report_id,
    clientSaveId: row.client_save_id,
    request: JSON.parse(row.request_json),
    serverResponseJson: row.server_response_json,
    state: row.state,
    attempts: row.attempts,
    nextAttemptAt: row.next_attempt_at,
    lastErrorCode: row.last_error_code,
    createdAt: row.created_at,
    updatedAt: row.updated_at,
  }
}

/** Keeps a reviewed report on the phone until it is sent, in place of an earlier save of it. */
export async function enqueueReportSave(
  request: ReportSaveRequest,
  clientSaveId = newId(),
  userId = getCurrentUserId(),
  session = captureAccountSession(),
) {
  return changeSavedReports(session, async (tx) => {
    assertAccountSession(session, userId)
    await writeWaitingReport(tx, request)
    const now = nowISO()
    await tx.run(
      `INSERT INTO report_save_outbox (report_id, client_save_id, request_json, created_at, updated_at)
        VALUES (?, ?, ?, ?, ?)
        ON CONFLICT (report_id) DO UPDATE SET
          client_save_id = excluded.client_save_id,
          request_json = excluded.request_json,
          server_response_json = NULL,
          state = excluded.state,
          attempts = excluded.attempts,
          next_attempt_at = NULL,
          last_error_code = NULL,
          updated_at = excluded.updated_at`,
      [request.reportId, clientSaveId, JSON.stringify(request), now, now],
    )
    return (await readEntry(tx, request.reportId))!
  })
}

/** A report that was saved before shows that save until the service has answered. */
async function writeWaitingReport(
  tx: Sql,
  { reportId, report, reviewSnapshot }: ReportSaveRequest,
) {
  await tx.run(
    `INSERT INTO lab_reports (id, server_id, image_uri, hospital_name, department_name, doctor_name,
        report_date, report_type, status, created_at, review_snapshot_json)
      VALUES (?, ?, ?, ?, ?, ?, ?, ?, 'pending_sync', ?, ?)
      ON CONFLICT (server_id) DO UPDATE SET
        image_uri = excluded.image_uri,
        hospital_name = excluded.hospital_name,
        department_name = excluded.department_name,
        doctor_name = excluded.doctor_name,
        report_date = excluded.report_date,
        report_type = excluded.report_type,
        status = excluded.status,
        review_snapshot_json = excluded.review_snapshot_json
      WHERE status <> 'verified'`,
    [
      newId(),
      reportId,
      report.imageUri,
      report.hospitalName ?? null,
      report.departmentName ?? null,
      report.doctorName ?? null,
      report.reportDate,
      report.reportType ?? null,
      nowISO(),
      JSON.stringify(reviewSnapshot),
    ],
  )
}

/** False when the save isn't there any more or is done with its image. */
export async function storeReportSaveImage(
  reportId: string,
  clientSaveId: string,
  imageUri: string,
  session = captureAccountSession(),
) {
  return changeRecord(session, async (tx) => {
    const { changes } = await tx.run(
      `UPDATE report_save_outbox
        SET request_json = json_set(request_json, '$.report.imageUri', ?), updated_at = ?
        ${WHERE_SAVE} AND state IN ('pending_server', 'pending_archive')`,
      [imageUri, nowISO(), reportId, clientSaveId],
    )
    if (changes === 0) return false
    await tx.run(
      "UPDATE lab_reports SET image_uri = ? WHERE server_id = ? AND status = 'pending_sync'",
      [imageUri, reportId],
    )
    return true
  })
}

/** Those that are due, the oldest first. */
export async function listReadyReportSaveOutboxEntries(limit = 4) {
  const db = await getDb()
  const rows = await db.all<ReportSaveOutboxRow>(
    `SELECT * FROM report_save_outbox
      WHERE state <> 'needs_attention' AND (next_attempt_at IS NULL OR next_attempt_at <= ?)
      ORDER BY created_at
      LIMIT ?`,
    [nowISO(), limit],
  )
  return rows.map(rowToEntry)
}

/** Null when no save waits. */
export async function getNextReportSaveAttemptAt() {
  const db = await getDb()
  const next = await db.first<{ at: string | null }>(
    `SELECT next_attempt_at AS at FROM report_save_outbox
      WHERE state <> 'needs_attention'
      ORDER BY next_attempt_at
      LIMIT 1`,
  )
  return next && (next.at ?? nowISO())
}

export async function storeReportSaveServerResponse(
  reportId: string,
  clientSaveId: string,
  response: unknown,
) {
  await changeRecord(captureAccountSession(), (tx) =>
    tx.run(
      `UPDATE report_save_outbox
        SET server_response_json = ?, state = 'pending_archive', attempts = 0,
          next_attempt_at = NULL, last_error_code = NULL, updated_at = ?
        ${WHERE_SAVE} AND state = 'pending_server'`,
      [JSON.stringify(response), nowISO(), reportId, clientSaveId],
    ),
  )
}

export async function scheduleReportSaveRetry(
  reportId: string,
  clientSaveId: string,
  errorCode: string,
) {
  await changeRecord(captureAccountSession(), async (tx) => {
    const save = await readEntry(tx, reportId)
    const waitSeconds = RETRY_WAITS_SECONDS[save?.attempts ?? 0] ?? 900
    await tx.run(
      `UPDATE report_save_outbox
        SET attempts = attempts + 1, next_attempt_at = ?, last_error_code = ?, updated_at = ?
        ${WHERE_SAVE}`,
      [
        new Date(clock.now() + waitSeconds * 1000).toISOString(),
        errorCode,
        nowISO(),
        reportId,
        clientSaveId,
      ],
    )
  })
}

export async function markReportSaveNeedsAttention(
  reportId: string,
  clientSaveId: string,
  errorCode: string,
) {
  await changeRecord(captureAccountSession(), async (tx) => {
    await tx.run(
      `UPDATE report_save_outbox
        SET state = 'needs_attention', last_error_code = ?, next_attempt_at = NULL, updated_at = ?
        ${WHERE_SAVE} AND state <> 'pending_delete'`,
      [errorCode, nowISO(), reportId, clientSaveId],
    )
    await showNeedForAttention(tx, reportId)
  })
}

/** Lets the report tell that its save has failed. */
export async function showNeedForAttention(tx: Sql, reportId: string) {
  await tx.run(
    `UPDATE lab_reports SET status = 'needs_attention'
      WHERE server_id = ? AND status <> 'verified'
        AND server_id IN (SELECT report_id FROM report_save_outbox WHERE state = 'needs_attention')`,
    [reportId],
  )
}

export async function completeReportSaveAck(reportId: string, clientSaveId: string) {
  await changeRecord(captureAccountSession(), (tx) =>
    tx.run(`DELETE FROM report_save_outbox ${WHERE_SAVE}`, [reportId, clientSaveId]),
  )
}

/** Deletes the report on the phone, and leaves its deletion at the service to be done. */
export async function markReportSavePendingDelete(reportId: string) {
  const session = captureAccountSession()
  await withCloudBackupDeletionIntent(session.userId, 'lab_report', reportId, () =>
    changeRecord(session, async (tx) => {
      const now = nowISO()
      await tx.run(
        `INSERT INTO report_save_outbox
            (report_id, client_save_id, request_json, state, created_at, updated_at)
          VALUES (?, ?, ?, 'pending_delete', ?, ?)
          ON CONFLICT (report_id) DO UPDATE SET
            state = excluded.state,
            attempts = excluded.attempts,
            server_response_json = NULL,
            next_attempt_at = NULL,
            last_error_code = NULL,
            updated_at = excluded.updated_at`,
        [reportId, newId(), JSON.stringify({ reportId }), now, now],
      )
      await deleteReportObservations(tx, reportId)
      await tx.run('DELETE FROM lab_reports WHERE server_id = ?', [reportId])
    }),
  )
}

export async function completeReportSaveDelete(reportId: string) {
  await changeRecord(captureAccountSession(), (tx) =>
    tx.run("DELETE FROM report_save_outbox WHERE report_id = ? AND state = 'pending_delete'", [
      reportId,
    ]),
  )
}

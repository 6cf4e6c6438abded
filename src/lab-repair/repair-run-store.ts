import type { LabHistoryRepairServerRun } from '@/lab-repair/lab-history-repair-api'
import { clock } from '@/platform/clock'
import type { Sql, SqlValue } from '@/platform/database.types'
import { newId, nowISO } from '@/store/ids-and-times'

/** In the order in which a repair passes through them; some end it early. */
export type RepairRunStatus =
  | 'preparing_local'
  | 'uploading_manifest'
  | 'queued'
  | 'processing'
  | 'ready'
  | 'applying'
  /** Nothing happens before `nextRetryAt`. */
  | 'retry_wait'
  | 'failed'
  | 'needs_attention'
  /** Only rows of earlier versions have these two, and those that follow a finished run of the service. */
  | 'applied'
  | 'applied_pending_ack'
  | 'completed_pending_notice'
  | 'completed_acknowledged'
  | 'undone'
  | 'abandoned'
  | 'superseded'

/** A repair of the lab history as this phone knows it. */
export interface LocalLabHistoryRepairRun {
  id: string
  serverRunId: string | null
  /** What the service calls the run as well; it tells the run where the answer with its id was lost. */
  clientRunId: string
  status: RepairRunStatus
  totalReports: number
  uploadedReports: number
  processedReports: number
  /** Failed attempts to put the results into the record. */
  applyAttempts: number
  /** Waits after any other failure, lost connections not among them. */
  retryCount: number
  manualRetryCount: number
  nextRetryAt: string | null
  campaignKey: string | null
  supportState: string
  supportRetentionExpiresAt: string | null
  manifestHash: string | null
  lastErrorCode: string | null
  startedAt: string
  completedAt: string | null
  completionAcknowledgedAt: string | null
  undoneAt: string | null
  updatedAt: string
}

/** Nothing is left to do but to show the notice. */
export function isFinished({ status }: Pick<LocalLabHistoryRepairRun, 'status'>) {
  return ['completed_pending_notice', 'applied', 'applied_pending_ack'].includes(status)
}

export type RepairRunPatch = Partial<
  Omit<LocalLabHistoryRepairRun, 'id' | 'clientRunId' | 'startedAt' | 'updatedAt'>
>

const CHANGING_COLUMNS = {
  serverRunId: 'server_run_id',
  status: 'status',
  totalReports: 'total_reports',
  uploadedReports: 'uploaded_reports',
  processedReports: 'processed_reports',
  applyAttempts: 'apply_attempts',
  retryCount: 'retry_count',
  manualRetryCount: 'manual_retry_count',
  nextRetryAt: 'next_retry_at',
  campaignKey: 'campaign_key',
  supportState: 'support_state',
  supportRetentionExpiresAt: 'support_retention_expires_at',
  manifestHash: 'manifest_hash',
  lastErrorCode: 'last_error_code',
  completedAt: 'completed_at',
  completionAcknowledgedAt: 'completion_acknowledged_at',
  undoneAt: 'undone_at',
} satisfies Record<keyof RepairRunPatch, string>

const READ_RUNS = `
  SELECT id, client_run_id AS clientRunId, started_at AS startedAt, updated_at AS updatedAt,
    ${Object.entries(CHANGING_COLUMNS)
      .map(([field, column]) => `${column} AS ${field}`)
      .join(', ')}
  FROM lab_history_repair_runs`

const ACTIVE = `status IN ('preparing_local', 'uploading_manifest', 'queued', 'processing', 'ready',
  'applying', 'retry_wait', 'failed', 'needs_attention', 'applied', 'applied_pending_ack',
  'completed_pending_notice')`

export async function createLocalLabHistoryRepairRun(
  db: Sql,
  run: Pick<LocalLabHistoryRepairRun, 'clientRunId'> & RepairRunPatch,
): Promise<LocalLabHistoryRepairRun> {
  const id = newId()
  const { clientRunId, status = 'preparing_local', totalReports = 0, serverRunId = null } = run
  await db.run(
    `INSERT INTO lab_history_repair_runs
        (id, client_run_id, server_run_id, status, total_reports, started_at, updated_at)
      VALUES (?1, ?2, ?3, ?4, ?5, ?6, ?6)`,
    [id, clientRunId, serverRunId, status, totalReports, nowISO()],
  )
  return (await getLocalLabHistoryRepairRun(db, id))!
}

export const getLocalLabHistoryRepairRun = (db: Sql, id: string) =>
  db.first<LocalLabHistoryRepairRun>(`${READ_RUNS} WHERE id = ?`, [id])

/** What this phone knows of a run of the service, also when it never learned that run's id. */
export const getLocalLabHistoryRepairRunOf = (
  db: Sql,
  { id, clientRunId }: Pick<LabHistoryRepairServerRun, 'id' | 'clientRunId'>,
) =>
  db.first<LocalLabHistoryRepairRun>(
    `${READ_RUNS} WHERE server_run_id = ?1 OR client_run_id = ?2
      ORDER BY server_run_id IS ?1 DESC, started_at DESC`,
    [id, clientRunId],
  )

/** A later run that got as far as its results leaves nothing to do for one that failed or waits. */
const SUPERSEDED = `
  status IN ('failed', 'needs_attention', 'retry_wait') AND EXISTS (
    SELECT 1 FROM lab_history_repair_runs AS newer
    WHERE newer.started_at > run.started_at
      AND newer.status IN ('ready', 'applying', 'applied_pending_ack', 'applied',
        'completed_pending_notice', 'completed_acknowledged', 'undone', 'superseded')
      AND (run.manifest_hash IS NULL OR newer.manifest_hash = run.manifest_hash))`

/** The run that is under way, waits, or has a notice to show. */
export async function getActiveLocalLabHistoryRepairRun(
  db: Sql,
): Promise<LocalLabHistoryRepairRun | null> {
  // Asked every few seconds: writing nothing would still keep the person's own writes waiting.
  if (await db.first(`SELECT 1 FROM lab_history_repair_runs AS run WHERE ${SUPERSEDED} LIMIT 1`)) {
    await db.run(
      `UPDATE lab_history_repair_runs AS run
        SET status = 'superseded', next_retry_at = NULL, updated_at = ?
        WHERE ${SUPERSEDED}`,
      [nowISO()],
    )
  }
  return db.first<LocalLabHistoryRepairRun>(
    `${READ_RUNS} WHERE ${ACTIVE} ORDER BY started_at DESC, id DESC LIMIT 1`,
  )
}

/** Writes only what differs: each write would have the whole record looked at for a backup. */
export async function updateLocalLabHistoryRepairRun(db: Sql, id: string, patch: RepairRunPatch) {
  const changes = Object.entries(CHANGING_COLUMNS).flatMap(([field, column]) => {
    const value: SqlValue | undefined = patch[field as keyof RepairRunPatch]
    return value === undefined ? [] : [{ column, value }]
  })
  if (changes.length === 0) return
  await db.run(
    `UPDATE lab_history_repair_runs
      SET ${changes.map(({ column }, n) => `${column} = ?${n + 3}`).join(', ')}, updated_at = ?2
      WHERE id = ?1 AND (${changes.map(({ column }, n) => `${column} IS NOT ?${n + 3}`).join(' OR ')})`,
    [id, nowISO(), ...changes.map(({ value }) => value)],
  )
}

/** The finished run whose notice the person has yet to close, and how many lines it changed. */
export async function getPendingLabHistoryRepairCompletion(db: Sql) {
  const row = await db.first<LocalLabHistoryRepairRun & { changedItems: number }>(
    `SELECT *, (SELECT count(*) FROM lab_history_repair_journal WHERE run_id = run.id) AS changedItems
      FROM (${READ_RUNS}) AS run
      WHERE status = 'completed_pending_notice' AND completionAcknowledgedAt IS NULL
      ORDER BY completedAt DESC, startedAt DESC
      LIMIT 1`,
  )
  if (!row) return null
  const { changedItems, ...run } = row
  return { run, changedItems }
}

export async function acknowledgeLabHistoryRepairCompletion(db: Sql, id: string) {
  await db.run(
    `UPDATE lab_history_repair_runs
      SET status = 'completed_acknowledged', completion_acknowledged_at = ?2, updated_at = ?2
      WHERE id = ?1 AND status = 'completed_pending_notice'`,
    [id, nowISO()],
  )
}

/** 30 days. */
const LAB_HISTORY_REPAIR_UNDO_WINDOW_MS = 2_592_000_000

export const labHistoryRepairUndoCutoffISO = (nowMs = clock.now()) =>
  new Date(nowMs - LAB_HISTORY_REPAIR_UNDO_WINDOW_MS).toISOString()

/** The last repair that changed something and can still be taken back. */
export const getUndoableLabHistoryRepair = (db: Sql) =>
  db.first<LocalLabHistoryRepairRun>(
    `${READ_RUNS}
      WHERE status IN ('completed_pending_notice', 'completed_acknowledged', 'applied',
          'applied_pending_ack')
        AND undone_at IS NULL AND completed_at >= ?
        AND id IN (SELECT run_id FROM lab_history_repair_journal)
      ORDER BY completed_at DESC
      LIMIT 1`,
    [labHistoryRepairUndoCutoffISO()],
  )

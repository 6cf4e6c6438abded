import { clock } from '@/platform/clock'
import type { Sql } from '@/platform/database.types'
import type { MaterialKind } from '@/reports/papers/material-records'
import type { AccountSession } from '@/store/account-session'
import { newId, nowISO } from '@/store/ids-and-times'
import { changeRecord } from '@/store/record-change'

/** What is left to do at the service: say that a paper was saved, fetch its image, or delete it there. */
export type MaterialOperation = 'receipt' | 'image' | 'delete'

export interface LocalMaterialJob {
  kind: MaterialKind
  source_id: string
  operation: MaterialOperation
  /** Another one when the same job is queued anew. */
  operation_id: string
  /** Those that failed. */
  attempts: number
}

const LONGEST_WAIT_SECONDS = 900

const WHERE_JOB = 'WHERE kind = ? AND source_id = ? AND operation = ? AND operation_id = ?'
const keyOf = (job: LocalMaterialJob) => [job.kind, job.source_id, job.operation, job.operation_id]

/** A job that already waits stays as it is, with the attempts that it has behind it. */
export async function enqueueMaterialJob(
  tx: Sql,
  kind: MaterialKind,
  sourceId: string,
  operation: MaterialOperation,
) {
  await tx.run(
    `INSERT INTO local_material_jobs (kind, source_id, operation, operation_id, created_at)
      VALUES (?, ?, ?, ?, ?)
      ON CONFLICT DO NOTHING`,
    [kind, sourceId, operation, newId(), nowISO()],
  )
}

/** Those whose time has come, in the order in which they are to be done. */
export function listDueJobs(db: Sql, limit: number) {
  // The alphabet puts deletions first and receipts, which need their images, last.
  return db.all<LocalMaterialJob>(
    `SELECT kind, source_id, operation, operation_id, attempts FROM local_material_jobs
      WHERE next_attempt_at IS NULL OR next_attempt_at <= ?
      ORDER BY operation, created_at
      LIMIT ?`,
    [nowISO(), limit],
  )
}

/**
 * Makes a change that follows from the job's work, unless the job was removed or queued anew meanwhile: then
 * it gives false.
 */
export function mutateCurrent(
  job: LocalMaterialJob,
  session: AccountSession,
  write: (tx: Sql) => Promise<unknown>,
): Promise<boolean> {
  return changeRecord(session, async (tx) => {
    const current = await tx.first(`SELECT 1 FROM local_material_jobs ${WHERE_JOB}`, keyOf(job))
    if (!current) return false
    await write(tx)
    return true
  })
}

export function removeJob(job: LocalMaterialJob, session: AccountSession) {
  return changeRecord(session, (tx) =>
    tx.run(`DELETE FROM local_material_jobs ${WHERE_JOB}`, keyOf(job)),
  )
}

/** Leaves a failed job for later, after each failure for twice as long. */
export function retryJobLater(job: LocalMaterialJob, session: AccountSession) {
  const attempts = job.attempts + 1
  const seconds = Math.min(LONGEST_WAIT_SECONDS, 2 ** Math.min(attempts, 10))
  return changeRecord(session, (tx) =>
    tx.run(
      `UPDATE local_material_jobs
        SET attempts = ?, next_attempt_at = ?, last_error_code = 'BACKGROUND_RETRY' ${WHERE_JOB}`,
      [attempts, timeIn(seconds), ...keyOf(job)],
    ),
  )
}

/** Puts a job aside that cannot be done as the paper is now, so that it neither spins nor holds up others. */
export function setJobAside(job: LocalMaterialJob, session: AccountSession) {
  return changeRecord(session, (tx) =>
    tx.run(`UPDATE local_material_jobs SET next_attempt_at = ? ${WHERE_JOB}`, [
      timeIn(LONGEST_WAIT_SECONDS),
      ...keyOf(job),
    ]),
  )
}

const timeIn = (seconds: number) => new Date(clock.now() + seconds * 1000).toISOString()

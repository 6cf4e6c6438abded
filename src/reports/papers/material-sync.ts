import { clock } from '@/platform/clock'
import { migrateLegacyReportSaves } from '@/reports/older-versions/legacy-save-migration'
import { findArchivedImageForReport } from '@/reports/papers/image-files'
import { fetchDelivery, processLocalMaterialJob } from '@/reports/papers/material-exchange'
import { listDueJobs, retryJobLater } from '@/reports/papers/material-jobs'
import type { LocalMaterialRow, MaterialKind } from '@/reports/papers/material-records'
import { getLocalMaterial, receiveLocalMaterial } from '@/reports/papers/material-store'
import { submittedMaterialImageUri } from '@/reports/papers/submitted-images'
import {
  type AccountSession,
  assertAccountSession,
  captureAccountSession,
} from '@/store/account-session'
import { getCurrentUserId, getDb } from '@/store/local-db'

const MOST_JOBS_A_PASS = 8
const SHORTEST_WAIT_MS = 1000
const LONGEST_WAIT_MS = 15 * 60_000
const WAIT_AFTER_FAILED_PASS_MS = 30_000

let isPaused = false
/** The pass under way. */
let running: Promise<void> | null = null
let isAskedAgain = false
let timer: ReturnType<typeof setTimeout> | undefined
/** Aborted by a stop, with the downloads of the pass that it stops. */
let stopping = new AbortController()

/** Works through the jobs of papers in the background, now and then for as long as there are any. */
export function kickLocalMaterialSync() {
  if (isPaused || !getCurrentUserId()) return
  if (running) {
    isAskedAgain = true
    return
  }
  clearTimeout(timer)
  running = run(captureAccountSession(), stopping.signal)
}

async function run(session: AccountSession, stop: AbortSignal) {
  const waitMs = await runPass(session, stop).catch(() => WAIT_AFTER_FAILED_PASS_MS)
  running = null
  if (isAskedAgain) kickAfter(0)
  else if (waitMs !== null && !stop.aborted) kickAfter(waitMs)
  isAskedAgain = false
}

function kickAfter(ms: number) {
  timer = setTimeout(kickLocalMaterialSync, ms)
}

/** Returns at once. The pass under way ends with the job that it is at. */
export function stopLocalMaterialSync() {
  stopping.abort()
  stopping = new AbortController()
  isAskedAgain = false
  clearTimeout(timer)
}

/** Gives the record to whoever replaces it: until the resume, nothing runs. */
export async function pauseLocalMaterialSync() {
  isPaused = true
  stopLocalMaterialSync()
  await running
}

export function resumeLocalMaterialSync() {
  isPaused = false
  kickLocalMaterialSync()
}

export async function runLocalMaterialSyncNow() {
  kickLocalMaterialSync()
  await running
}

/** Gives the time until the next pass, or null when nothing waits for one. */
async function runPass(session: AccountSession, stop: AbortSignal): Promise<number | null> {
  await migrateLegacyReportSaves()
  assertAccountSession(session)
  const db = await getDb()
  for (const job of await listDueJobs(db, MOST_JOBS_A_PASS)) {
    if (stop.aborted) return null
    await processLocalMaterialJob(job, session, stop).catch(() => retryJobLater(job, session))
  }
  const next = await db.first<{ attemptAt: string | null; hasOldSaves: 0 | 1 }>(
    `SELECT (SELECT min(ifnull(next_attempt_at, '')) FROM local_material_jobs) AS attemptAt,
        EXISTS (SELECT 1 FROM report_save_outbox
          WHERE last_error_code IS NOT 'LOCAL_MIGRATION_BLOCKED') AS hasOldSaves`,
  )
  const { attemptAt, hasOldSaves } = next!
  if (attemptAt === null) return hasOldSaves ? SHORTEST_WAIT_MS : null
  const waitMs = attemptAt === '' ? 0 : Date.parse(attemptAt) - clock.now()
  return Math.min(Math.max(waitMs, SHORTEST_WAIT_MS), LONGEST_WAIT_MS)
}

/** Gives a paper as it is kept here; one that isn't yet comes from the service. */
export async function fetchLocalMaterial<Kind extends MaterialKind>(kind: Kind, sourceId: string) {
  const session = captureAccountSession()
  let material = await getLocalMaterial(kind, sourceId)
  assertAccountSession(session)
  if (!material) {
    const delivery = await fetchDelivery(kind, sourceId, session)
    const imageUri =
      (await submittedMaterialImageUri(sourceId)) ?? (await findArchivedImageForReport(sourceId))
    assertAccountSession(session)
    material = (await receiveLocalMaterial(delivery, imageUri)) as LocalMaterialRow<Kind>
    kickLocalMaterialSync()
  }
  if (material.state === 'deleted') throw new Error('LOCAL_MATERIAL_DELETED')
  return material
}

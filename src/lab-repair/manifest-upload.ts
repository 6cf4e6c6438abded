import type { LabHistoryRepairReportUpload } from '@/lab-repair/lab-history-repair-api'
import { collectReportUploads } from '@/lab-repair/manifest-store'
import { hashManifest, sizeOfManifest } from '@/lab-repair/repair-manifest'
import { stateFromLocal } from '@/lab-repair/repair-progress'
import type { LocalLabHistoryRepairRun } from '@/lab-repair/repair-run-store'
import type { RepairWork } from '@/lab-repair/repair-work'
import type { Sql } from '@/platform/database.types'
import { kickLocalMaterialSync } from '@/reports/papers/material-sync'

/** Sends the reports of a run to the service, always from the first, and leaves the run to it. */
export async function sendManifest(
  work: RepairWork,
  run: LocalLabHistoryRepairRun,
  targets: readonly string[],
) {
  if (run.status !== 'uploading_manifest') {
    // From here on nobody else changes the reports, but for saves that still wait.
    run = await work.update(run, { status: 'preparing_local', nextRetryAt: null })
    if (await hasPendingReportSaves(await work.openRecord())) {
      kickLocalMaterialSync()
      const lastErrorCode = 'LAB_HISTORY_REPAIR_WAITING_FOR_REPORT_SAVE'
      return work.show({ ...stateFromLocal(run), lastErrorCode })
    }
  }
  await work.raiseBarrier()
  const uploads = await collectReportUploads(work.session, targets)
  if (targets.length > 0 && uploads.length !== targets.length) {
    throw new Error('LAB_HISTORY_REPAIR_TARGET_REPORTS_MISSING')
  }
  if (uploads.length === 0) return work.completeLocalRepair(run, 0)

  const isContinued = run.status === 'uploading_manifest' && run.totalReports === uploads.length
  let sent = await work.update(run, {
    status: 'uploading_manifest',
    totalReports: uploads.length,
    uploadedReports: isContinued ? run.uploadedReports : 0,
    processedReports: 0,
    manifestHash: null,
    lastErrorCode: null,
    nextRetryAt: null,
  })
  work.show(stateFromLocal(sent))
  const serverRunId =
    run.serverRunId ?? (await work.api.create(run.clientRunId, sizeOfManifest(uploads))).id
  sent = await work.update(sent, { serverRunId })
  await uploadAndCommit(work, sent, serverRunId, uploads)
}

async function uploadAndCommit(
  work: RepairWork,
  run: LocalLabHistoryRepairRun,
  serverRunId: string,
  uploads: readonly LabHistoryRepairReportUpload[],
) {
  for (const upload of uploads) {
    const { uploadedReports, campaignKey, repairScope } = await work.api.uploadReport(
      serverRunId,
      upload,
    )
    run = await work.update(run, { uploadedReports })
    work.show({
      ...stateFromLocal(run),
      currentReports: uploadedReports,
      preservedReports: 0,
      campaignKey: campaignKey ?? run.campaignKey,
      repairScope: repairScope ?? 'all',
    })
  }
  await work.persistServerStatus(
    run,
    await work.api.commit(serverRunId, await hashManifest(uploads)),
  )
}

/** Saves of earlier versions that will still go into the record; not those that only the person can help. */
async function hasPendingReportSaves(db: Sql) {
  const save = await db.first(
    `SELECT 1 FROM report_save_outbox
      WHERE state <> 'needs_attention' AND last_error_code IS NOT 'LOCAL_MIGRATION_BLOCKED'
      LIMIT 1`,
  )
  return save !== null
}

import type { Sql } from '@/platform/database.types'
import { markLocalMaterialDeleted } from '@/reports/papers/material-store'
import { letGoOfImages } from '@/reports/papers/unreferenced-images'
import { changeSavedReports } from '@/reports/report-change'
import { deleteReportObservations } from '@/reports/report-writer'
import { captureAccountSession } from '@/store/account-session'
import { withCloudBackupDeletionIntent } from '@/store/deletion-intents'
import { newId } from '@/store/ids-and-times'
import { getDb } from '@/store/local-db'
import { changeRecord } from '@/store/record-change'

/** Deletes a saved report with all that came from it; the service is told when next it is reached. */
export function deleteLocalLabReportByServerId(serverId: string) {
  return deleteReport(serverId, async (tx) => {
    // The report and its paper may each have a copy.
    const images = await tx.all<{ uri: string | null }>(
      `SELECT image_uri AS uri FROM lab_reports WHERE server_id = ?1
        UNION
        SELECT image_uri FROM local_materials WHERE kind = 'lab_report' AND source_id = ?1`,
      [serverId],
    )
    await markLocalMaterialDeleted('lab_report', serverId, tx)
    await tx.run('DELETE FROM report_save_outbox WHERE report_id = ?', [serverId])
    await deleteReportObservations(tx, serverId)
    // Sync tells only of rows that were here, and this one may still be on its way from another phone.
    await tx.run('INSERT INTO lab_reports (id, server_id) VALUES (?, ?) ON CONFLICT DO NOTHING', [
      newId(),
      serverId,
    ])
    await tx.run('DELETE FROM lab_reports WHERE server_id = ?', [serverId])
    return images
  })
}

/** The same for a report of which only the phone's own id is known. */
export async function deleteLocalLabReport(id: string) {
  const db = await getDb()
  const report = await db.first<{ serverId: string | null }>(
    'SELECT server_id AS serverId FROM lab_reports WHERE id = ?',
    [id],
  )
  if (report?.serverId) return deleteLocalLabReportByServerId(report.serverId)
  // Nothing else refers to a report that the service never had.
  return deleteReport(id, (tx) =>
    tx.all('DELETE FROM lab_reports WHERE id = ? RETURNING image_uri AS uri', [id]),
  )
}

/** `removeRows` gives the images that the rows showed. */
async function deleteReport(
  intentId: string,
  removeRows: (tx: Sql) => Promise<{ uri: string | null }[]>,
) {
  const session = captureAccountSession()
  await withCloudBackupDeletionIntent(session.userId, 'lab_report', intentId, async () => {
    const images = await changeSavedReports(session, async (tx) => {
      const shown = await removeRows(tx)
      await removeOrphanedUserLabConcepts(tx)
      return shown
    })
    await letGoOfImages(images, session.userId)
  })
}

/** Takes a report's results off all trends; the report and its lines stay. */
export async function clearLocalObservationsByReport(serverId: string) {
  await changeRecord(captureAccountSession(), async (tx) => {
    await deleteReportObservations(tx, serverId)
    await removeOrphanedUserLabConcepts(tx)
  })
}

/** The person's own concepts that neither a result nor a name leads to any more: all, or those among the ids. */
export async function removeOrphanedUserLabConcepts(tx: Sql, ids?: readonly string[]) {
  await tx.run(
    `DELETE FROM user_lab_concepts AS concept
      WHERE ${ids ? 'id IN (SELECT value FROM json_each(?)) AND' : ''}
        NOT EXISTS (SELECT 1 FROM user_lab_concept_observations WHERE concept_id = concept.id)
        AND NOT EXISTS (SELECT 1 FROM user_lab_concept_aliases WHERE concept_id = concept.id)`,
    ids && [JSON.stringify(ids)],
  )
}

/** Deletes one result on a built-in indicator's trend. */
export async function deleteObservation(id: string) {
  await changeRecord(captureAccountSession(), async (tx) => {
    await tx.run(
      `DELETE FROM user_metric_memberships
        WHERE source_kind = 'core_observation' AND source_observation_id = ?`,
      [id],
    )
    await tx.run('DELETE FROM observations WHERE id = ?', [id])
  })
}

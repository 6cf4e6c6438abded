import type { Sql } from '@/platform/database.types'
import type { LabReportMaterialData } from '@/results/lab-report-data'
import type { ReportItem } from '@/results/report-item'
import { parseReportReviewSnapshot, snapshotItemToReportItem } from '@/results/review-snapshot'
import { nowISO } from '@/store/ids-and-times'

/** What becomes of the lines of a report, by their ids. */
export type LineUpdaters = ReadonlyMap<string, (line: ReportItem) => ReportItem>

/** Changes lines of a report both as it was saved and in the draft that the person may be editing. */
export async function mutateLocalReportItemsInTransaction(
  tx: Sql,
  reportServerId: string,
  updaters: LineUpdaters,
) {
  const deletion = await tx.first(
    `SELECT 1 FROM local_materials
      WHERE kind = 'lab_report' AND source_id = ? AND state = 'deleted'`,
    [reportServerId],
  )
  if (deletion) throw new Error('LOCAL_MATERIAL_DELETED')

  await updateSavedLines(tx, reportServerId, updaters)
  await changeDraftOfSavedReport(tx, reportServerId, (draft) => ({
    ...draft,
    items: draft.items.map((line) => updaters.get(line.id)?.(line) ?? line),
  }))
}

/** The lines of a report as they were last saved. */
export async function readSavedLines(
  tx: Sql,
  reportServerId: string,
): Promise<readonly ReportItem[]> {
  return (await readSavedSnapshot(tx, reportServerId))?.items ?? []
}

/** The report as it was last saved; null when there is none or it can't be read. */
export async function readSavedSnapshot(tx: Sql, reportServerId: string) {
  const report = await tx.first<{ review_snapshot_json: string | null }>(
    'SELECT review_snapshot_json FROM lab_reports WHERE server_id = ?',
    [reportServerId],
  )
  return parseReportReviewSnapshot(report?.review_snapshot_json)
}

async function updateSavedLines(tx: Sql, reportServerId: string, updaters: LineUpdaters) {
  const snapshot = await readSavedSnapshot(tx, reportServerId)
  if (!snapshot) return
  const items = snapshot.items.map((line) => ({
    ...line,
    ...updaters.get(line.id)?.(snapshotItemToReportItem(line, reportServerId)),
  }))
  await tx.run('UPDATE lab_reports SET review_snapshot_json = ? WHERE server_id = ?', [
    JSON.stringify({ ...snapshot, savedAt: nowISO(), items }),
    reportServerId,
  ])
}

/** To be called with every change of a saved report that doesn't come from its draft. */
export async function changeDraftOfSavedReport(
  tx: Sql,
  reportServerId: string,
  change: (draft: LabReportMaterialData) => LabReportMaterialData,
) {
  const material = await tx.first<{ draft_json: string }>(
    `SELECT draft_json FROM local_materials
      WHERE kind = 'lab_report' AND source_id = ? AND state <> 'deleted'`,
    [reportServerId],
  )
  if (!material) return
  const changedJson = JSON.stringify(change(JSON.parse(material.draft_json)))
  if (changedJson === material.draft_json) return
  // Both revisions move, for their difference tells of edits that the person has yet to save.
  await tx.run(
    `UPDATE local_materials SET draft_json = ?, local_revision = local_revision + 1,
        committed_revision = committed_revision + 1, updated_at = ?
      WHERE kind = 'lab_report' AND source_id = ?`,
    [changedJson, nowISO(), reportServerId],
  )
}

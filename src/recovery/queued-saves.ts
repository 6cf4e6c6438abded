import type { Sql } from '@/platform/database.types'
import { findDeleted } from '@/recovery/deleted-rows'
import { type LegacyRow, type Outcome, type RecoveryTable, settle } from '@/recovery/legacy-row'
import { type LegacyQueuedSave, materialOfQueuedSave } from '@/recovery/queued-save-material'
import { findRowsBy } from '@/recovery/row-batches'
import { commitMaterialInTransaction } from '@/reports/papers/material-commit'
import type { LocalMaterialRow } from '@/reports/papers/material-records'
import { rowKeyOf } from '@/store/legacy-recovery-receipts'

const PRESERVED = 'LEGACY_EXECUTION_PRESERVED_NO_REPLAY'

/**
 * Work that an older version had under way isn't done a second time. Only a report that waited to be saved at the
 * service becomes one that was saved here.
 */
export async function settleUnrepeatedWork(
  tx: Sql,
  table: RecoveryTable,
  rows: readonly LegacyRow[],
) {
  for (const row of rows) {
    const { live, older } = row
    if (table.name === 'report_save_outbox' && !live) {
      const save = Object.fromEntries(
        Object.entries(older).map(([name, value]) => [name, String(value ?? '')]),
      ) as unknown as LegacyQueuedSave
      const { disposition, targetKey, isAdopted } = await adoptLegacyQueuedDraft(
        tx,
        save,
        await isReportUnchanged(tx, table, save.report_id),
      )
      const code = isAdopted ? 'LEGACY_LOCAL_DRAFT_ADOPTED' : PRESERVED
      settle(row, disposition, targetKey, code)
    } else {
      const keys = table.live.keyColumns.map((column) => live?.[column])
      settle(row, 'user_version', live ? rowKeyOf(...keys) : null, PRESERVED)
    }
  }
}

/** Whether the report came from this very file, and nobody has touched it since. */
async function isReportUnchanged(tx: Sql, table: RecoveryTable, serverId: string) {
  const [older] = await findRowsBy(table.source.db, 'lab_reports', ['server_id'], [[serverId]])
  const [live] = await findRowsBy(tx, 'lab_reports', ['server_id'], [[serverId]])
  if (!older || !live) return false
  const key = rowKeyOf(older.id)
  const receipt = await tx.first<Outcome>(
    `SELECT disposition FROM legacy_recovery_rows
      WHERE source_id = ? AND table_name = 'lab_reports' AND row_key = ?`,
    [table.source.id, key],
  )
  const report = { key, row: older, live }
  const isDeleted = await findDeleted(tx, table, 'lab_reports', [report])
  return (
    receipt?.disposition === 'copied' &&
    Object.keys(older).every((name) => name === 'image_uri' || older[name] === live[name]) &&
    !isDeleted(report)
  )
}

async function adoptLegacyQueuedDraft(tx: Sql, save: LegacyQueuedSave, safeToAdopt: boolean) {
  const { report_id: id, state, request_json: requestJson } = save
  const targetKey = `lab_report:${id}`
  const paper = await tx.first<{ state: string }>(
    "SELECT state FROM local_materials WHERE kind = 'lab_report' AND source_id = ?",
    [id],
  )
  if (state === 'pending_delete' || !safeToAdopt || paper) {
    const disposition = paper?.state === 'deleted' ? 'deleted' : 'user_version'
    return { disposition, targetKey, isAdopted: false } as const
  }
  const data = materialOfQueuedSave(save)
  const report = await tx.first<{ image: string | null }>(
    'SELECT image_uri AS image FROM lab_reports WHERE server_id = ?',
    [id],
  )
  const material: LocalMaterialRow<'lab_report'> = {
    kind: 'lab_report',
    source_id: id,
    source_version: null,
    receipt_json: null,
    acknowledged_version: null,
    original_json: JSON.stringify(data),
    draft_json: JSON.stringify(data),
    local_revision: 0,
    committed_revision: 0,
    image_uri: report!.image,
    image_json: null,
    image_sha256: null,
    state: 'draft',
    // Tells that the service holds the report already, and needs no receipt.
    legacy_json: JSON.stringify({
      protocol: 'legacy_account_recovery_v4',
      sourceId: id,
      requestJson,
    }),
    created_at: save.created_at || save.updated_at,
    updated_at: save.updated_at || save.created_at,
  }
  const columns = Object.keys(material)
  await tx.run(
    `INSERT INTO local_materials (${columns.join(', ')})
      VALUES (${columns.map(() => '?').join(', ')})`,
    Object.values(material),
  )
  await commitMaterialInTransaction(tx, material, data)
  return { disposition: 'copied', targetKey, isAdopted: true } as const
}

import type { Sql } from '@/platform/database.types'
import type { LegacyRow, Receipt, RecoveryTable } from '@/recovery/legacy-row'
import { LEGACY_RECOVERY_VERSION } from '@/store/legacy-recovery-receipts'

/** What an earlier pass over the file has made of the rows. */
export async function findPriorReceipts(
  tx: Sql,
  { name, source }: RecoveryTable,
  rows: readonly LegacyRow[],
) {
  const receipts = await tx.all<Receipt>(
    `SELECT row_key AS rowKey, source_hash AS sourceHash, target_key AS targetKey, disposition, code,
        version, image_failures AS imageFailures, image_resume_code AS imageResumeCode
      FROM legacy_recovery_rows
      WHERE source_id = ? AND table_name = ? AND row_key IN (SELECT value FROM json_each(?))`,
    [source.id, name, JSON.stringify(rows.map(({ key }) => key))],
  )
  const byKey = new Map(receipts.map((receipt) => [receipt.rowKey, receipt]))
  for (const row of rows) row.prior = byKey.get(row.key)
}

/** All receipts in one statement. What an earlier pass noted about images stays, unless this one knows better. */
export async function saveReceipts(
  db: Sql,
  { name, source }: Pick<RecoveryTable, 'name' | 'source'>,
  rows: readonly Pick<LegacyRow, 'key' | 'hash' | 'outcome' | 'prior' | 'imageNotes'>[],
) {
  const changed = rows.filter(({ outcome, prior }) => outcome !== prior)
  if (changed.length === 0) return
  const values = changed.map(({ key, hash, outcome }) => [
    key,
    hash,
    outcome!.targetKey,
    outcome!.disposition,
    outcome!.code,
  ])
  await db.run(
    `INSERT INTO legacy_recovery_rows
        (source_id, table_name, version, row_key, source_hash, target_key, disposition, code)
      SELECT ?, ?, ?, value ->> 0, value ->> 1, value ->> 2, value ->> 3, value ->> 4
      FROM json_each(?)
      WHERE true
      ON CONFLICT DO UPDATE SET version = excluded.version, source_hash = excluded.source_hash,
        target_key = excluded.target_key, disposition = excluded.disposition, code = excluded.code`,
    [source.id, name, LEGACY_RECOVERY_VERSION, JSON.stringify(values)],
  )
  for (const { key, imageNotes } of changed) {
    if (!imageNotes) continue
    await db.run(
      `UPDATE legacy_recovery_rows SET image_failures = ?, image_resume_code = ?
        WHERE source_id = ? AND table_name = ? AND row_key = ?`,
      [JSON.stringify(imageNotes.failures), imageNotes.resumeCode, source.id, name, key],
    )
  }
}

import { noteWholePlans } from '@/medications/plan-doubt'
import type { Sql } from '@/platform/database.types'
import type { RecoveryOptions, RecoverySource, RecoveryTable } from '@/recovery/legacy-row'
import { recoverRows } from '@/recovery/recover-rows'
import { DAILY_KEYS, LEGACY_SHARED_DB_COPY_TABLES } from '@/recovery/recovered-tables'
import { findRowsBy, readLegacyRecoveryBatches, readTableShape } from '@/recovery/row-batches'
import { readWaitingRows } from '@/recovery/set-aside-record'
import { nowISO } from '@/store/ids-and-times'
import { LEGACY_RECOVERY_VERSION } from '@/store/legacy-recovery-receipts'

/** Reads an older file or, where an earlier pass has been through it, what that one couldn't settle. */
export async function recoverLegacySource(options: RecoveryOptions, source: RecoverySource) {
  const { db, userId, assertCurrent } = options
  assertCurrent()
  const earlier = await db.first<{ total: number }>(
    `SELECT total_rows AS total FROM legacy_recovery_sources
      WHERE source_id = ? AND version = ? AND scanned = 1`,
    [source.id, LEGACY_RECOVERY_VERSION],
  )
  await db.run(
    `INSERT INTO legacy_recovery_sources (source_id, version, account_id, phase, updated_at)
      VALUES (?, ?, ?, 'reading', ?)
      ON CONFLICT DO UPDATE SET phase = excluded.phase, version = excluded.version,
        updated_at = excluded.updated_at`,
    [source.id, LEGACY_RECOVERY_VERSION, userId, nowISO()],
  )
  const brokenBefore = await listBrokenReferences(db)

  let total = earlier?.total ?? 0
  let isDamaged = source.isDamaged
  for (const name of LEGACY_SHARED_DB_COPY_TABLES) {
    if (source.settledTables?.has(name)) continue
    const { rows, isWhole } = await recoverTable(options, source, name, earlier !== null)
    if (!earlier) total += rows
    if (!isWhole) isDamaged = true
    const hasAll = isWhole && !source.isDamaged && !source.isOutdated
    if (name === 'medications' && hasAll && (await listUnsettled(db, source.id, name)).length === 0)
      await noteWholePlans(db, source.id)
  }

  assertCurrent()
  const hasBrought = await db.first(
    "SELECT 1 FROM legacy_recovery_rows WHERE source_id = ? AND disposition = 'copied'",
    [source.id],
  )
  // It takes a second for each look at a long record, which most files bring nothing.
  if (hasBrought) await assertSound(db, brokenBefore)
  await db.run(
    `UPDATE legacy_recovery_sources AS source
      SET unresolved = rows.count,
        phase = iif(rows.count > 0 OR ?2, 'incomplete', 'complete'),
        error_code = iif(rows.count > 0, 'LEGACY_ROWS_UNRESOLVED', NULL),
        scanned = NOT ?2, total_rows = ?3, updated_at = ?4
      FROM (SELECT count(*) AS count FROM legacy_recovery_rows
        WHERE source_id = ?1 AND disposition = 'unresolved') AS rows
      WHERE source.source_id = ?1`,
    [source.id, Number(isDamaged), total, nowISO()],
  )
}

async function recoverTable(
  options: RecoveryOptions,
  source: RecoverySource,
  name: string,
  isResumed: boolean,
) {
  const rowKeys = isResumed ? await listUnsettled(options.db, source.id, name) : null
  if (rowKeys?.length === 0) return { rows: 0, isWhole: true }
  const live = await readTableShape(options.db, name)
  const older = await unlessDamaged(() => readTableShape(source.db, name))
  let rows = 0
  // The record had all tables: one that it lacks now is lost with part of the schema.
  let isWhole = older !== undefined && !source.setAside
  if (older?.columns.length) {
    const readBatch = readLegacyRecoveryBatches(source.db, name, older.keyColumns, rowKeys)
    let batch = await unlessDamaged(readBatch)
    for (; batch; batch = await unlessDamaged(readBatch)) {
      await recoverRows({ ...options, name, source, older, live }, batch)
      rows += batch.length
    }
    isWhole = batch === null
  }
  if (!isWhole && source.setAside && !source.isOutdated)
    rows += await recoverWaitingRows({ ...options, name, source, older: live, live })
  return { rows, isWhole }
}

/** What can't be read of a damaged table may still wait for sync. */
async function recoverWaitingRows(table: RecoveryTable) {
  const { db, name, source, live } = table
  const keyColumns = DAILY_KEYS[name] ?? live.keyColumns
  const readBatch = readWaitingRows(source.db, name, live.columns)
  let rows = 0
  let batch = await unlessDamaged(readBatch)
  for (; batch; batch = await unlessDamaged(readBatch)) {
    const keys = batch.map((row) => keyColumns.map((column) => row[column]!))
    const found = await findRowsBy(db, name, keyColumns, keys, live.keyColumns)
    const missing = batch.filter((_, index) => !found[index])
    if (missing.length > 0) await recoverRows(table, missing)
    rows += missing.length
  }
  return rows
}

/** What can't be read of an older file must not keep the rest from the person. */
async function unlessDamaged<Result>(read: () => Promise<Result>) {
  try {
    return await read()
  } catch {
    return undefined
  }
}

async function listUnsettled(db: Sql, sourceId: string, table: string) {
  const receipts = await db.all<{ key: string }>(
    `SELECT row_key AS key FROM legacy_recovery_rows
      WHERE source_id = ? AND table_name = ? AND (disposition = 'unresolved' OR version <> ?)`,
    [sourceId, table, LEGACY_RECOVERY_VERSION],
  )
  return receipts.map(({ key }) => key)
}

async function listBrokenReferences(db: Sql) {
  const references = await db.all('SELECT * FROM pragma_foreign_key_check')
  return references.map((reference) => JSON.stringify(reference))
}

/** References that were broken before are none of the recovery's business. */
async function assertSound(db: Sql, brokenBefore: readonly string[]) {
  const broken = await listBrokenReferences(db)
  const check = await db.first<{ integrity_check: string }>('PRAGMA integrity_check(1)')
  const isSound = broken.every((reference) => brokenBefore.includes(reference))
  if (!isSound || check?.integrity_check !== 'ok') throw new Error('LEGACY_INTEGRITY_FAILED')
}

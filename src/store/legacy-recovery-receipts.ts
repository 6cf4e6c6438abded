import type { Sql } from '@/platform/database.types'
import { digest } from '@/platform/digest'
import { addColumns } from '@/store/schema/add-columns'

/** Rows that an earlier version of the recovery has settled are looked at once more. */
export const LEGACY_RECOVERY_VERSION = 5

/**
 * Which older files were read, and for each of their rows a receipt of what became of it. So a later pass goes on
 * where one has ended, and never brings back what the person has deleted since.
 */
export async function installLegacyRecoverySchema(db: Sql) {
  const last =
    "SELECT 1 FROM pragma_table_info('legacy_recovery_images') WHERE name = 'copied_from'"
  if (await db.first(last)) return
  await db.exec(`
    CREATE TABLE IF NOT EXISTS legacy_recovery_sources (
      source_id TEXT PRIMARY KEY,
      version INTEGER NOT NULL,
      account_id TEXT NOT NULL,
      phase TEXT NOT NULL,
      total_rows INTEGER NOT NULL DEFAULT 0,
      unresolved INTEGER NOT NULL DEFAULT 0,
      error_code TEXT,
      updated_at TEXT NOT NULL
    );
    CREATE TABLE IF NOT EXISTS legacy_recovery_rows (
      source_id TEXT NOT NULL,
      table_name TEXT NOT NULL,
      row_key TEXT NOT NULL,
      source_hash TEXT NOT NULL,
      target_key TEXT,
      disposition TEXT NOT NULL,
      code TEXT,
      PRIMARY KEY (source_id, table_name, row_key)
    );
    CREATE TABLE IF NOT EXISTS legacy_recovery_images (
      uri_hash TEXT PRIMARY KEY,
      sha256 TEXT NOT NULL,
      size_bytes INTEGER NOT NULL,
      decoded_version INTEGER NOT NULL DEFAULT 0
    )`)
  await addColumns(db, 'legacy_recovery_rows', [
    'version INTEGER NOT NULL DEFAULT 0',
    "image_failures TEXT NOT NULL DEFAULT '[]'",
    'image_resume_code TEXT',
  ])
  await addColumns(db, 'legacy_recovery_sources', ['scanned INTEGER NOT NULL DEFAULT 0'])
  await db.exec(`
    CREATE INDEX IF NOT EXISTS idx_legacy_recovery_deleted
      ON legacy_recovery_rows(table_name, row_key, disposition);
    CREATE INDEX IF NOT EXISTS idx_legacy_recovery_target
      ON legacy_recovery_rows(table_name, target_key) WHERE target_key <> row_key;
    CREATE INDEX IF NOT EXISTS idx_legacy_recovery_unresolved
      ON legacy_recovery_rows(source_id, table_name) WHERE disposition = 'unresolved'`)
  await addColumns(db, 'legacy_recovery_images', [
    'decoded_version INTEGER NOT NULL DEFAULT 0',
    'copied_from TEXT',
  ])
}

/** The receipts, of any file, for one row of the record: ?1 is its table, ?2 its key as `rowKeyOf` gives it. */
export const RECEIPTS_OF_ROW = `rowid IN (
  SELECT rowid FROM legacy_recovery_rows WHERE table_name = ?1 AND row_key = ?2
  UNION ALL
  SELECT rowid FROM legacy_recovery_rows
    WHERE table_name = ?1 AND target_key = ?2 AND target_key <> row_key)`

/** Names a row by the values of its primary key. */
export const rowKeyOf = (...values: unknown[]) => JSON.stringify(values)

/** Lower-case hex SHA-256 of the value's JSON text. */
export const fingerprint = (value: unknown) => digest.sha256(JSON.stringify(value))

/** Whatever comes of these is a matter of luck: the next pass may settle the row. */
export const PASSING_CODES = ['LEGACY_DATABASE_IO_FAILED', 'LEGACY_ROW_CHANGED']

/**
 * How many rows the recovery couldn't settle, and how many of them another pass won't settle either. An older file
 * that can't be read, or is gone, counts as one.
 */
export async function countUnresolved(db: Sql) {
  const counts = await db.first<{ unresolved: number; lasting: number }>(
    `SELECT rows.count + files.count AS unresolved, rows.lasting + files.count AS lasting
      FROM
        (SELECT count(*) AS count, count(*) FILTER (
            WHERE coalesce(code, '') NOT IN (SELECT value FROM json_each(?))) AS lasting
          FROM legacy_recovery_rows WHERE disposition = 'unresolved') AS rows,
        (SELECT count(*) AS count FROM legacy_recovery_sources
          WHERE phase <> 'complete' AND unresolved = 0) AS files`,
    [JSON.stringify(PASSING_CODES)],
  )
  return counts!
}

import type { Sql, SqlValue } from '@/platform/database.types'
import { isTableDamaged, readRowTest } from '@/recovery/half-read-rows'
import { openToRead } from '@/recovery/older-files'
import { LEGACY_SHARED_DB_COPY_TABLES } from '@/recovery/recovered-tables'
import { insertRows, readTableShape, type Row } from '@/recovery/row-batches'
import { closeQuietly, withDatabase } from '@/store/record-copies'
import { applyRecordPatch } from '@/store/record-patch'
import { isSyncedTable, recordSyncEntityId } from '@/store/schema/record-sync-entities'
import { hasTable } from '@/store/schema/table-names'

interface Change {
  table: string
  id: string
  isDeletion: 0 | 1
  /** The row as the service knows it. */
  base: string | null
}

/** What a record that was set aside still had to tell the service, by its rows. */
export type UnsentChanges = ReadonlyMap<string, Change>

const nameOf = (table: string, id: string) => `${table} ${id}`

export interface SetAsideRecord {
  /** Null for a record that has exchanged no rows yet, or that doesn't tell: then all of it is unsent. */
  unsent: UnsentChanges | null
  /** The older files that it had taken in as far as they can be read. Null when it doesn't tell. */
  readFiles: ReadonlySet<string> | null
  /** The tables without damage. Of a long record that takes a second. */
  findWholeTables(): Promise<ReadonlySet<string>>
}

export async function readSetAsideRecord(
  name: string,
  passingCopy: string,
): Promise<SetAsideRecord> {
  let wholeTables: Promise<ReadonlySet<string>> | undefined
  const known = await readKnown(name, passingCopy).catch(() => ({ unsent: null, readFiles: null }))
  return { ...known, findWholeTables: () => (wholeTables ??= findWholeTables(name)) }
}

async function readKnown(name: string, passingCopy: string) {
  const { older, knowsAllTables } = await openToRead(name, passingCopy)
  try {
    return {
      unsent: await readUnsentChanges(older),
      readFiles: await listReadFiles(older, knowsAllTables),
    }
  } finally {
    await closeQuietly(older)
  }
}

async function listReadFiles(older: Sql, knowsAllTables: boolean) {
  try {
    // The app may have ended before this table was there, or had all its columns.
    if (knowsAllTables && !(await hasTable(older, 'legacy_recovery_sources')))
      return new Set<string>()
    const files = await older.all<{ source_id: string; phase: string; scanned?: number }>(
      'SELECT * FROM legacy_recovery_sources',
    )
    const isRead = ({ phase, scanned }: (typeof files)[number]) =>
      scanned === 1 || phase !== 'reading'
    return new Set(files.filter(isRead).map((file) => file.source_id))
  } catch {
    return null
  }
}

const findWholeTables = (name: string) =>
  withDatabase(name, async (older) => {
    await older.readDespiteDamage()
    const whole = new Set<string>()
    for (const table of LEGACY_SHARED_DB_COPY_TABLES)
      if (!(await isTableDamaged(older, table))) whole.add(table)
    return whole
  })

async function readUnsentChanges(older: Sql): Promise<UnsentChanges | null> {
  try {
    const device = await older.first('SELECT 1 FROM record_sync_device WHERE initialized = 1')
    if (!device) return null
    const waiting = await older.all<Change>(
      `SELECT entity_type AS "table", entity_id AS id, operation = 'delete' AS isDeletion,
          base_json AS base
        FROM record_sync_outbox`,
    )
    const changes = new Map(waiting.map((change) => [nameOf(change.table, change.id), change]))
    // What was on its way may not have arrived.
    const sent = await older.all<Change>(
      `SELECT body_json ->> 'entityType' AS "table", body_json ->> 'entityId' AS id,
          coalesce(body_json ->> 'deleted', 0) AS isDeletion, agreed.payload_json AS base
        FROM record_sync_flights
        LEFT JOIN record_sync_shadow AS agreed
          ON entity_type = body_json ->> 'entityType' AND entity_id = body_json ->> 'entityId'
          AND agreed.deleted = 0`,
    )
    for (const change of sent) {
      const name = nameOf(change.table, change.id)
      changes.set(name, { ...change, ...changes.get(name), base: change.base })
    }
    return changes
  } catch {
    return null
  }
}

const WAITING_ROWS_AT_A_TIME = 128

/**
 * Reads the rows of a table as they wait to be sent, some at each call, then null: a second copy of what the person has
 * entered since the last sync, or ever without it. Nobody else has that.
 */
export function readWaitingRows(
  older: Sql,
  table: string,
  columns: readonly string[],
): () => Promise<Row[] | null> {
  let lastId = ''
  return async () => {
    const waiting = await older.all<{ id: string; agreed: string | null; patch: string }>(
      `SELECT * FROM (
          SELECT entity_id AS id, NULL AS agreed, capture_json AS patch
            FROM record_sync_outbox WHERE entity_type = ?1 AND capture_json IS NOT NULL
          UNION ALL
          SELECT body_json ->> 'entityId', payload_json, body_json -> 'patch'
            FROM record_sync_flights
            LEFT JOIN record_sync_shadow AS agreed
              ON entity_type = ?1 AND entity_id = body_json ->> 'entityId' AND agreed.deleted = 0
            WHERE body_json ->> 'entityType' = ?1 AND body_json -> 'patch' IS NOT NULL
              AND NOT EXISTS (SELECT 1 FROM record_sync_outbox AS later
                WHERE later.entity_type = ?1 AND later.entity_id = body_json ->> 'entityId'))
        WHERE id > ?2 ORDER BY id LIMIT ?3`,
      [table, lastId, WAITING_ROWS_AT_A_TIME],
    )
    if (waiting.length === 0) return null
    lastId = waiting.at(-1)!.id
    return waiting.map(({ agreed, patch }) => {
      const row = applyRecordPatch(JSON.parse(agreed ?? '{}'), JSON.parse(patch))
      return Object.fromEntries(columns.map((name) => [name, (row[name] ?? null) as SqlValue]))
    })
  }
}

/**
 * Takes over what such a record knew of sync, before its rows come: those that the person has deleted stay away, and
 * their settings are there.
 */
export async function takeOverSync(tx: Sql, older: Sql, unsent: UnsentChanges | null) {
  if (unsent) {
    // What it takes for known at the service may be lost there by now: then the service asks for all rows.
    const device = await older.first<{ epoch: string | null }>(
      'SELECT epoch FROM record_sync_device',
    )
    await tx.run('UPDATE record_sync_device SET epoch = ?', [device?.epoch ?? null])
  }
  const deleted = [...(unsent?.values() ?? [])].filter(({ isDeletion }) => isDeletion)
  await tx.run(
    `INSERT OR IGNORE INTO record_sync_outbox
        (entity_type, entity_id, mutation_id, operation, created_at, base_json)
      SELECT value ->> 'table', value ->> 'id', lower(hex(randomblob(16))), 'delete',
          strftime('%Y-%m-%dT%H:%M:%fZ', 'now'), value ->> 'base'
        FROM json_each(?)`,
    [JSON.stringify(deleted)],
  )
  for (const [table, condition] of Object.entries(TRACES)) {
    try {
      const { columns } = await readTableShape(older, table)
      const found = await older.all<Record<string, SqlValue>>(
        `SELECT * FROM ${table} WHERE ${condition}`,
      )
      const rows = found.filter(await readRowTest(older, table))
      await insertRows(tx, table, columns, rows, 'INSERT OR IGNORE')
      await keepUnsentOnly(tx, table, rows, unsent)
    } catch {
      // What can't be read was most likely deleted everywhere long ago.
    }
  }
}

/** Also where a record remembers what is deleted, and what the service has yet to hear of papers and pictures. */
const TRACES = {
  local_material_jobs: 'true',
  record_sync_preferences: 'true',
  record_sync_shadow: 'deleted = 1',
  legacy_recovery_rows: "disposition = 'deleted'",
  record_sync_asset_jobs: "direction = 'upload'",
}

/**
 * Keeps only those of the recovered rows waiting for sync that waited there before. The others are known at the
 * service, and may have changed or gone since: sent as new ones, they would take the place of that.
 */
export async function keepUnsentOnly(
  tx: Sql,
  table: string,
  rows: readonly Readonly<Record<string, SqlValue>>[],
  unsent: UnsentChanges | null | undefined,
) {
  if (!unsent || !isSyncedTable(table)) return
  const entries = rows.map((row) => {
    const id = recordSyncEntityId(table, row)
    return { id, change: unsent.get(nameOf(table, id)) }
  })
  const idsOf = (isUnsent: boolean) =>
    JSON.stringify(entries.filter(({ change }) => Boolean(change) === isUnsent))
  await tx.run(
    `DELETE FROM record_sync_outbox
      WHERE entity_type = ? AND entity_id IN (SELECT value ->> 'id' FROM json_each(?))`,
    [table, idsOf(false)],
  )
  await tx.run(
    `UPDATE record_sync_outbox SET base_json = value -> 'change' ->> 'base'
      FROM json_each(?2) WHERE entity_type = ?1 AND entity_id = value ->> 'id'`,
    [table, idsOf(true)],
  )
}

import { withoutJoiningKeys } from '@/backup-sync/records/joining-keys'
import type { RecordSyncMutation } from '@/backup-sync/records/protocol'
import { isUnshared } from '@/backup-sync/records/rebase'
import {
  readRowsByEntityId,
  remotePayload,
  untoldPreference,
  withEmptyColumns,
} from '@/backup-sync/records/synced-rows'
import type { Sql } from '@/platform/database.types'
import type { AccountSession } from '@/store/account-session'
import { nowISO } from '@/store/ids-and-times'
import { isRecognizedMedicalImage } from '@/store/image-policy'
import { changeRecord } from '@/store/record-change'
import { makeRecordPatch, type RecordPatch, type SyncedRow } from '@/store/record-patch'
import { NOW, RANDOM_ID } from '@/store/schema/capture-triggers'
import { isSyncedTable, type RecordSyncTable } from '@/store/schema/record-sync-entities'

/** Characters of a batch; the service takes eight times as many. A single longer row goes alone. */
const LONGEST_BATCH = 8_000_000
const ENTRIES_AT_ONCE = 500

interface OutboxEntry {
  entity_type: string
  entity_id: string
  mutation_id: string
  operation: 'upsert' | 'delete'
  base_json: string | null
  capture_json: string | null
  agreed_json: string | null
  revision: number | null
}

/**
 * The changes to send next. What was sent without an answer goes again first, unchanged and in the same order: the
 * service knows by their ids which it has, and by the whole text which parts of a long batch.
 */
export async function buildMutations(
  db: Sql,
  session: AccountSession,
  { mayBuildNew, withJoiningKeys }: { mayBuildNew: boolean; withJoiningKeys: boolean },
): Promise<RecordSyncMutation[]> {
  // Of two rows for one thing every phone keeps the same one, also without a word of it.
  if (!withJoiningKeys) await db.run(`DELETE FROM record_sync_flights WHERE ${TELLS_OF_TWIN}`)
  const unanswered = await db.all<{ body: string }>(
    `SELECT body_json AS body FROM record_sync_flights
      WHERE ack_revision IS NULL
      ORDER BY rowid`,
  )
  if (unanswered.length > 0) return unanswered.map(({ body }) => JSON.parse(body))
  if (!mayBuildNew || !(await db.first('SELECT 1 FROM record_sync_outbox'))) return []
  return changeRecord(session, (tx) => buildBatch(tx, withJoiningKeys))
}

const TELLS_OF_TWIN = "body_json ->> '$.patch.__merged_into' IS NOT NULL"

async function buildBatch(tx: Sql, withJoiningKeys: boolean): Promise<RecordSyncMutation[]> {
  const mutations: RecordSyncMutation[] = []
  let length = 0
  // What a deleted row gives free, such as its place on a trend, another may take in the same batch.
  let operation: OutboxEntry['operation'] = 'delete'
  while (length < LONGEST_BATCH) {
    const entries = await readEntries(tx, operation)
    if (entries.length === 0) {
      if (operation === 'upsert') break
      operation = 'upsert'
      continue
    }
    const rows = await readUncapturedRows(tx, entries)
    const done: string[] = []
    const flights: { id: string; body: string }[] = []
    for (const entry of entries) {
      const mutation = await buildMutation(tx, entry, rows)
      if (mutation?.patch && !withJoiningKeys) mutation.patch = withoutJoiningKeys(mutation.patch)
      const body = mutation && JSON.stringify(mutation)
      if (mutation && body) {
        if (length > 0 && length + body.length > LONGEST_BATCH) {
          length = LONGEST_BATCH
          break
        }
        length += body.length
        mutations.push(mutation)
        flights.push({ id: mutation.mutationId, body })
      }
      done.push(entry.mutation_id)
    }
    await addFlights(tx, flights)
    await tx.run(
      'DELETE FROM record_sync_outbox WHERE mutation_id IN (SELECT value FROM json_each(?))',
      [JSON.stringify(done)],
    )
  }
  return mutations
}

export async function addFlights(tx: Sql, flights: readonly { id: string; body: string }[]) {
  await tx.run(
    `INSERT INTO record_sync_flights (mutation_id, body_json, created_at)
      SELECT value ->> 'id', value ->> 'body', ?2 FROM json_each(?1)`,
    [JSON.stringify(flights), nowISO()],
  )
}

/** Lets changes that the service doesn't have wait once more, beside what was agreed before them. */
export async function takeBackFlights(
  tx: Sql,
  which = `ack_revision IS NULL AND NOT ${TELLS_OF_TWIN}`,
) {
  await tx.exec(`
    INSERT INTO record_sync_outbox
        (entity_type, entity_id, mutation_id, operation, created_at, base_json)
      SELECT flight.body_json ->> 'entityType', flight.body_json ->> 'entityId', ${RANDOM_ID},
        iif(flight.body_json ->> 'deleted', 'delete', 'upsert'), ${NOW}, agreed.payload_json
      FROM record_sync_flights AS flight
      LEFT JOIN record_sync_shadow AS agreed
        ON agreed.entity_type = flight.body_json ->> 'entityType'
        AND agreed.entity_id = flight.body_json ->> 'entityId' AND agreed.deleted = 0
      WHERE ${which}
      ON CONFLICT DO UPDATE SET base_json = excluded.base_json;
    DELETE FROM record_sync_flights WHERE ${which}`)
}

function readEntries(tx: Sql, operation: OutboxEntry['operation']) {
  return tx.all<OutboxEntry>(
    `SELECT entry.*, agreed.server_revision AS revision,
        iif(agreed.deleted, NULL, agreed.payload_json) AS agreed_json
      FROM record_sync_outbox AS entry
      LEFT JOIN record_sync_shadow AS agreed USING (entity_type, entity_id)
      WHERE entry.operation = ?
      ORDER BY entry.created_at, entry.entity_type, entry.entity_id
      LIMIT ?`,
    [operation, ENTRIES_AT_ONCE],
  )
}

/** Rows that were queued as they stand, by their entry's mutation. */
async function readUncapturedRows(tx: Sql, entries: readonly OutboxEntry[]) {
  const found = new Map<string, SyncedRow>()
  const queued = entries.filter((entry) => entry.operation === 'upsert' && !entry.capture_json)
  for (const table of new Set(queued.map((entry) => entry.entity_type))) {
    if (!isSyncedTable(table)) continue
    const ofTable = queued.filter((entry) => entry.entity_type === table)
    const ids = ofTable.map((entry) => entry.entity_id)
    const rows = await readRowsByEntityId(tx, table, ids)
    for (const { mutation_id: id, entity_id: entityId } of ofTable) {
      const row = rows.get(entityId)
      if (row) found.set(id, row)
    }
  }
  return found
}

/** Null for a change that has come to nothing. */
async function buildMutation(
  tx: Sql,
  entry: OutboxEntry,
  rows: ReadonlyMap<string, SyncedRow>,
): Promise<RecordSyncMutation | null> {
  const { entity_type: table, entity_id: entityId, mutation_id: mutationId } = entry
  if (!isSyncedTable(table)) return null
  const mutation = { mutationId, entityType: table, entityId, baseRevision: entry.revision ?? 0 }
  const row = entry.capture_json ? parseRow(entry.capture_json) : rows.get(mutationId)
  const isDeleted =
    entry.operation === 'delete' || !row || (table === 'local_materials' && row.state === 'deleted')
  if (isDeleted) {
    if (isUnshared(table, entry.base_json, entry.agreed_json)) return null
    await removeImageJobs(tx, table, [entityId])
    return { ...mutation, deleted: true }
  }
  const agreed = entry.agreed_json ? parseRow(entry.agreed_json) : null
  const base = entry.base_json ? parseRow(entry.base_json) : null
  const next = remotePayload(table, row)
  const known = agreed && base ? remotePayload(table, base) : agreed
  // Another phone may be making the same row, a day's for example. What is empty here must not empty it there.
  const isMadeHere = entry.revision === null && entry.capture_json && !base
  const before =
    known || isMadeHere ? withEmptyColumns(next, known ?? untoldPreference(next)) : null
  const patch = {
    ...makeRecordPatch(table, next, before),
    ...(await noteImage(tx, { table, entityId, row, base, agreed })),
  }
  return agreed && Object.keys(patch).length === 0 ? null : { ...mutation, patch }
}

const parseRow = (json: string): SyncedRow => JSON.parse(json)

interface RowWithImage {
  table: RecordSyncTable
  entityId: string
  row: SyncedRow
  base: SyncedRow | null
  agreed: SyncedRow | null
}

/** Queues an image that the service lacks; gives what the row says of it meanwhile. */
async function noteImage(
  tx: Sql,
  { table, entityId, row, base, agreed }: RowWithImage,
): Promise<RecordPatch> {
  if (!isRecognizedMedicalImage(table, row)) return {}
  const { image_uri: uri } = row
  if (!uri)
    return base?.image_uri ? { __asset_image_uri: null, __asset_pending_image_uri: false } : {}
  const isNew = agreed?.__asset_image_uri == null || (base && base.image_uri !== uri)
  if (!isNew) return {}
  await queueImage(tx, table, entityId, 'upload', JSON.stringify({ uri }))
  return { __asset_pending_image_uri: true }
}

export async function queueImage(
  tx: Sql,
  table: RecordSyncTable,
  entityId: string,
  direction: 'upload' | 'download',
  payload: string,
) {
  await tx.run(
    `INSERT INTO record_sync_asset_jobs
        (entity_type, entity_id, column_name, direction, payload_json)
      VALUES (?, ?, 'image_uri', ?, ?)
      ON CONFLICT DO UPDATE SET payload_json = excluded.payload_json, status = 'queued'`,
    [table, entityId, direction, payload],
  )
}

export async function removeImageJobs(tx: Sql, table: RecordSyncTable, ids: readonly string[]) {
  await tx.run(
    `DELETE FROM record_sync_asset_jobs
      WHERE entity_type = ? AND entity_id IN (SELECT value FROM json_each(?))`,
    [table, JSON.stringify(ids)],
  )
}

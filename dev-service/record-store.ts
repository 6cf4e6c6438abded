/*
 * Keeps each account's rows in SQLite and brings its phones up to date with them. Changes enter
 * through `exchange`: one that was not made before raises the account's single revision counter,
 * any row it writes is stamped with the new number, and the answer holds the rows stamped above
 * the phone's cursor. An epoch names one life of a record, so a phone that still holds the epoch
 * from before a `reset` is told to start over. Texts too long for one message travel as numbered
 * parts, and one table serves both directions. Images are kept apart from the revisions and are
 * found by id or digest.
 */
import { createHash, randomUUID } from 'node:crypto'
import type {
  RecordSyncChange,
  RecordSyncExchangeRequest,
  RecordSyncExchangeResponse,
  RecordSyncMutation,
} from '../src/backup-sync/records/protocol.ts'
import { applyRecordPatch, type SyncedRow } from '../src/store/record-patch.ts'
import { RETURNING_TABLES } from '../src/store/schema/record-sync-entities.ts'
import type { ServiceDatabase } from './database.ts'
import { ServiceError } from './endpoints.ts'

/**
 * One row per entity, holding its latest state alone. `payload` is JSON text, and a deleted row
 * stays as a tombstone, so that phones can still learn of the deletion.
 */
interface EntityRow {
  type: string
  id: string
  revision: number
  payload: string
  deleted: 0 | 1
}

interface StagedPart {
  batchId: string
  partIndex: number
  partCount: number
  body: string
}

interface RecordImage {
  id: string
  sha256: string
  mimeType: string
  content: Uint8Array
}

/**
 * Strings are hashed as their UTF-8 bytes, so a phone must encode joined text in the same way to
 * get the same digest.
 */
const sha256 = (content: string | Uint8Array) => createHash('sha256').update(content).digest('hex')

/** The rows of each account's record, as its phones have sent them, with their images. */
export function openRecordStore(
  db: ServiceDatabase,
  { rowsAtOnce = 2000, partLength = 262_144, partsInline = 4 } = {},
) {
  // The column that ties a row to its account, spelled once for all five tables. `record_accounts`
  // appends PRIMARY KEY to it, so nothing may follow the CASCADE clause here.
  const ofAccount = 'account_id TEXT NOT NULL REFERENCES accounts (id) ON DELETE CASCADE'
  db.exec(`
    CREATE TABLE IF NOT EXISTS record_accounts (
      ${ofAccount} PRIMARY KEY,
      epoch TEXT NOT NULL,
      revision INTEGER NOT NULL DEFAULT 0
    );
    CREATE TABLE IF NOT EXISTS record_entities (
      ${ofAccount},
      type TEXT NOT NULL,
      id TEXT NOT NULL,
      revision INTEGER NOT NULL,
      payload TEXT NOT NULL,
      deleted INTEGER NOT NULL,
      PRIMARY KEY (account_id, type, id)
    );
    CREATE INDEX IF NOT EXISTS record_entities_by_revision
      ON record_entities (account_id, revision);
    CREATE TABLE IF NOT EXISTS record_mutations (
      ${ofAccount},
      id TEXT NOT NULL,
      revision INTEGER NOT NULL,
      PRIMARY KEY (account_id, id)
    );
    CREATE TABLE IF NOT EXISTS record_parts (
      ${ofAccount},
      batch_id TEXT NOT NULL,
      part_index INTEGER NOT NULL,
      part_count INTEGER NOT NULL,
      body TEXT NOT NULL,
      PRIMARY KEY (account_id, batch_id, part_index)
    );
    CREATE TABLE IF NOT EXISTS record_images (
      ${ofAccount},
      id TEXT NOT NULL,
      sha256 TEXT NOT NULL,
      mime_type TEXT NOT NULL,
      content BLOB NOT NULL,
      PRIMARY KEY (account_id, id)
    )`)

  // Creates the account's record on first use. The insert is ignored where a row exists, so the
  // random epoch is drawn on each call but takes effect only for a new record, such as the first
  // one after `reset`.
  function accountOf(accountId: string) {
    db.run('INSERT OR IGNORE INTO record_accounts (account_id, epoch) VALUES (?, ?)', [
      accountId,
      randomUUID(),
    ])
    return db.first<{ epoch: string; revision: number }>(
      'SELECT epoch, revision FROM record_accounts WHERE account_id = ?',
      [accountId],
    )!
  }

  /** Makes the change unless it was made before, and gives the revision that it got then. */
  function makeOnce(accountId: string, mutation: RecordSyncMutation): number {
    const { mutationId, entityType, entityId } = mutation
    const made = db.first<{ revision: number }>(
      'SELECT revision FROM record_mutations WHERE account_id = ? AND id = ?',
      [accountId, mutationId],
    )
    // A repeated change returns here before anything is read or written, so a phone may send it
    // again after a lost answer without undoing later edits.
    if (made) return made.revision
    const known = db.first<EntityRow>(
      'SELECT * FROM record_entities WHERE account_id = ? AND type = ? AND id = ?',
      [accountId, entityType, entityId],
    )
    const next = change(mutation, known)
    // The counter rises even when the row stays as it is, which gives each new mutation a number
    // of its own. The account row must exist by now: `exchange` calls `accountOf` first.
    const { revision } = db.first<{ revision: number }>(
      'UPDATE record_accounts SET revision = revision + 1 WHERE account_id = ? RETURNING revision',
      [accountId],
    )!
    // Replacing the row moves it to the new revision, and that is what brings it above the cursors
    // of the other phones.
    if (next) {
      const { payload, deleted } = next
      db.run(
        `INSERT OR REPLACE INTO record_entities (account_id, type, id, revision, payload, deleted)
         VALUES (?, ?, ?, ?, ?, ?)`,
        [accountId, entityType, entityId, revision, JSON.stringify(payload), Number(deleted)],
      )
    }
    // Remembers the mutation even if it changed no row; otherwise a repeat would raise the counter
    // again and be acknowledged with a different number.
    db.run('INSERT INTO record_mutations (account_id, id, revision) VALUES (?, ?, ?)', [
      accountId,
      mutationId,
      revision,
    ])
    return revision
  }

  /** The text of a batch that came or goes in parts. */
  function joinParts(accountId: string, batchId: string) {
    const parts = db.all<{ body: string; partCount: number }>(
      `SELECT body, part_count AS partCount FROM record_parts
       WHERE account_id = ? AND batch_id = ? ORDER BY part_index`,
      [accountId, batchId],
    )
    // Every part repeats the total count, so the first one tells how many to expect. No parts at
    // all counts as incomplete too, and the check on the length keeps `parts[0]` from being read
    // then.
    if (parts.length === 0 || parts.length < parts[0]!.partCount) {
      throw new ServiceError(409, 'RECORD_SYNC_PARTS_INCOMPLETE', 'Parts of the batch are missing.')
    }
    return parts.map(({ body }) => body).join('')
  }

  // A part that is sent again replaces the earlier one with the same index, so an upload can be
  // resumed or repeated.
  function putPart(accountId: string, { batchId, partIndex, partCount, body }: StagedPart) {
    db.run(
      `INSERT OR REPLACE INTO record_parts (account_id, batch_id, part_index, part_count, body)
       VALUES (?, ?, ?, ?, ?)`,
      [accountId, batchId, partIndex, partCount, body],
    )
  }

  const dropParts = (accountId: string, batchId: string) =>
    db.run('DELETE FROM record_parts WHERE account_id = ? AND batch_id = ?', [accountId, batchId])

  /** Keeps a long list of changes for the phone to fetch in parts. */
  function keepForDownload(accountId: string, revision: number, text: string) {
    // `downloadPart` builds the same key from the revision, so the two must change together.
    const batchId = `commit:${revision}`
    // Lengths are counted in UTF-16 units, not bytes. With the default of 262,144, a text of
    // 1,200,000 gives 5 parts, the last of them shorter.
    const partCount = Math.ceil(text.length / partLength)
    // Parts left from an earlier answer at this revision go first: if that one had more parts, its
    // surplus would otherwise stay behind the new ones.
    dropParts(accountId, batchId)
    for (let partIndex = 0; partIndex < partCount; partIndex++) {
      const body = text.slice(partIndex * partLength, (partIndex + 1) * partLength)
      putPart(accountId, { batchId, partIndex, partCount, body })
    }
    return { revision, parts: partCount, sha256: sha256(text) }
  }

  return {
    /** Takes a phone's changes, and answers with the latest state of all rows that it doesn't have yet. */
    exchange: (accountId: string, request: RecordSyncExchangeRequest): RecordSyncExchangeResponse =>
      db.transaction(() => {
        const { cursor, stagedBatchId, epoch } = request
        const account = accountOf(accountId)
        // Leaves before any change is made, since the phone's cursor and base revisions count in
        // another epoch. A request without an epoch skips this check.
        if (epoch && epoch !== account.epoch) return { reset: true, epoch: account.epoch, acks: [] }
        // A staged batch takes the place of the mutations in the request, which are then not read.
        const mutations: RecordSyncMutation[] = stagedBatchId
          ? JSON.parse(joinParts(accountId, stagedBatchId))
          : request.mutations
        // Changes are made in the order sent, so a later one builds on the row that an earlier one
        // left.
        const acks = mutations.map((mutation) => ({
          mutationId: mutation.mutationId,
          revision: makeOnce(accountId, mutation),
        }))
        if (stagedBatchId) dropParts(accountId, stagedBatchId)

        // Asks for one row more than is given out, just to learn whether others follow. No two
        // rows of an account share a revision, as each mutation writes at most one row, so cutting
        // the list by revision can't skip any.
        const rows = db.all<EntityRow>(
          `SELECT type, id, revision, payload, deleted FROM record_entities
           WHERE account_id = ? AND revision > ? ORDER BY revision LIMIT ?`,
          [accountId, cursor, rowsAtOnce + 1],
        )
        const hasMore = rows.length > rowsAtOnce
        const changes = rows.slice(0, rowsAtOnce).map(describeChange)
        // With a limit of 2 and rows at 3, 5 and 8, the phone gets 3 and 5 and goes on from 5. On
        // the last page the cursor is the account's own revision, read afresh because the
        // mutations above have raised it; it can lie above the last row's where a change left its
        // row alone.
        const nextCursor = hasMore ? changes.at(-1)!.revision : accountOf(accountId).revision
        const answer = { epoch: account.epoch, acks, hasMore }
        const text = JSON.stringify(changes)
        // By default the limit is 4 × 262,144 = 1,048,576 characters. Above it the answer has
        // neither `changes` nor `nextCursor`; `download.revision` holds the cursor instead.
        return text.length > partLength * partsInline
          ? { ...answer, download: keepForDownload(accountId, nextCursor, text) }
          : { ...answer, changes, nextCursor }
      }),

    stagePart: putPart,

    // Tells which parts have come, without their bodies, so that a phone can send just the others.
    stagedParts: (accountId: string, batchId: string) =>
      db.all<{ partIndex: number; partCount: number }>(
        `SELECT part_index AS partIndex, part_count AS partCount FROM record_parts
         WHERE account_id = ? AND batch_id = ? ORDER BY part_index`,
        [accountId, batchId],
      ),

    /** A part of what `exchange` named under "download". */
    downloadPart: (accountId: string, revision: number, index: number) =>
      db.first<{ body: string }>(
        'SELECT body FROM record_parts WHERE account_id = ? AND batch_id = ? AND part_index = ?',
        [accountId, `commit:${revision}`, index],
      ),

    // The one parameter is compared with both columns, so callers can pass an id or a digest.
    findImage: (accountId: string, idOrSha256: string) =>
      db.first<RecordImage>(
        `SELECT id, sha256, mime_type AS mimeType, content FROM record_images
         WHERE account_id = ? AND ? IN (id, sha256)`,
        [accountId, idOrSha256],
      ),

    putImage(accountId: string, content: Uint8Array, mimeType: string, announced?: string) {
      const image = { id: randomUUID(), sha256: sha256(content), mimeType }
      // Compares with the digest of the bytes that really came, before anything is stored. Without
      // an announced digest there is nothing to compare.
      if (announced && announced !== image.sha256) {
        throw new ServiceError(422, 'RECORD_SYNC_ASSET_DIFFERS', 'This is not the announced image.')
      }
      db.run(
        `INSERT INTO record_images (account_id, id, sha256, mime_type, content)
         VALUES (?, ?, ?, ?, ?)`,
        [accountId, image.id, image.sha256, mimeType, content],
      )
      return image
    },

    /** Forgets the account's rows, as a service does that has lost them: each phone sends its own again. */
    reset(accountId: string) {
      // All three must go together. Without its account row the record gets a new epoch on next
      // use, and if the mutations stayed, changes sent again would be acknowledged without
      // bringing their rows back.
      for (const table of ['record_accounts', 'record_entities', 'record_mutations']) {
        db.run(`DELETE FROM ${table} WHERE account_id = ?`, [accountId])
      }
    },
  }
}

export type RecordStore = ReturnType<typeof openRecordStore>

/** The row after the change; null where it stays as it is. */
function change(mutation: RecordSyncMutation, known: EntityRow | undefined) {
  const { deleted, patch = {}, baseRevision, entityType } = mutation
  const payload: SyncedRow = known ? JSON.parse(known.payload) : {}
  // A deletion keeps the last payload in the tombstone, which a later edit may need. Deleting a
  // row that was never known still writes a tombstone, with an empty payload.
  if (deleted) return known?.deleted ? null : { payload, deleted: true }
  if (known?.deleted && !RETURNING_TABLES.includes(entityType)) {
    // Whoever has heard of the deletion before is told again that the row is gone.
    return baseRevision < known.revision ? null : { payload, deleted: true }
  }
  // Who knew of the deletion, or never of the row, has sent all of it; others only what they changed.
  const isNewRow = known?.deleted && (baseRevision === 0 || baseRevision >= known.revision)
  // With a deletion at revision 2, an edit based on 2 starts from an empty row, while one based on
  // 1 is laid over the payload that the tombstone kept.
  return { payload: applyRecordPatch(isNewRow ? {} : payload, patch), deleted: false }
}

/**
 * `deleted` is 0 or 1, and spreading 0 adds nothing, so living rows have no `deleted` member at
 * all.
 */
const describeChange = ({ type, id, revision, payload, deleted }: EntityRow): RecordSyncChange => ({
  entityType: type,
  entityId: id,
  revision,
  ...(deleted && { deleted: true }),
  payload: JSON.parse(payload),
})

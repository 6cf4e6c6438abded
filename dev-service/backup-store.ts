import { createHash, randomUUID } from 'node:crypto'
import type { ServiceDatabase } from './database.ts'
import { ServiceError } from './endpoints.ts'

/** What a phone tells of a piece of its snapshot before it sends the content. */
interface Piece {
  key: string
  sizeBytes: number
  sha256: string
}

export interface ChunkOfSnapshot extends Piece {
  tableName: string
  chunkIndex: number
  rowCount: number
}

export interface AssetOfSnapshot extends Piece {
  mimeType: string
}

export interface SnapshotBegin {
  clientSnapshotId: string
  deviceId: string
  schemaVersion: number
  snapshotHash: string
  chunks: ChunkOfSnapshot[]
  assets: AssetOfSnapshot[]
}

interface SnapshotRow {
  snapshotId: string
  clientSnapshotId: string
  deviceId: string
  schemaVersion: number
  snapshotHash: string
  chunksJson: string
  assetsJson: string
  /** Null until all of it has arrived. */
  revision: number | null
  finalizedAt: string | null
}

const HISTORY_DAYS = 30

const sha256 = (content: string | Uint8Array) => createHash('sha256').update(content).digest('hex')

const notFound = () => new ServiceError(404, 'NOT_FOUND', 'There is no such snapshot.')

/**
 * Copies of whole records. Of an account's finished snapshots the latest is the active one, the others are its
 * history. Equal pieces are kept once.
 */
export function openBackupStore(db: ServiceDatabase, now: () => number) {
  db.exec(`
    CREATE TABLE IF NOT EXISTS backup_snapshots (
      id TEXT PRIMARY KEY,
      account_id TEXT NOT NULL REFERENCES accounts (id) ON DELETE CASCADE,
      client_snapshot_id TEXT NOT NULL,
      device_id TEXT NOT NULL,
      schema_version INTEGER NOT NULL,
      snapshot_hash TEXT NOT NULL,
      chunks_json TEXT NOT NULL,
      assets_json TEXT NOT NULL,
      revision INTEGER,
      finalized_at TEXT,
      UNIQUE (account_id, client_snapshot_id)
    );
    CREATE TABLE IF NOT EXISTS backup_pieces (
      account_id TEXT NOT NULL REFERENCES accounts (id) ON DELETE CASCADE,
      sha256 TEXT NOT NULL,
      content BLOB NOT NULL,
      PRIMARY KEY (account_id, sha256)
    )`)

  const selectSnapshots = `SELECT id AS snapshotId, client_snapshot_id AS clientSnapshotId,
    device_id AS deviceId, schema_version AS schemaVersion, snapshot_hash AS snapshotHash,
    chunks_json AS chunksJson, assets_json AS assetsJson, revision, finalized_at AS finalizedAt
    FROM backup_snapshots WHERE account_id = ?`

  const listFinished = (accountId: string) =>
    db.all<SnapshotRow>(`${selectSnapshots} AND revision IS NOT NULL ORDER BY revision DESC`, [
      accountId,
    ])
  const findActive = (accountId: string) => listFinished(accountId)[0]

  function find(accountId: string, snapshotId: string): SnapshotRow {
    const snapshot =
      snapshotId === 'current'
        ? findActive(accountId)
        : db.first<SnapshotRow>(`${selectSnapshots} AND id = ?`, [accountId, snapshotId])
    if (!snapshot) throw notFound()
    return snapshot
  }

  const chunksOf = (snapshot: SnapshotRow) => JSON.parse(snapshot.chunksJson) as ChunkOfSnapshot[]
  const assetsOf = (snapshot: SnapshotRow) => JSON.parse(snapshot.assetsJson) as AssetOfSnapshot[]

  function readPiece(accountId: string, pieces: Piece[], key: string): Uint8Array {
    const piece = pieces.find((each) => each.key === key)
    const stored = db.first<{ content: Uint8Array }>(
      'SELECT content FROM backup_pieces WHERE account_id = ? AND sha256 = ?',
      [accountId, piece?.sha256 ?? ''],
    )
    if (!stored) throw notFound()
    return stored.content
  }

  function keepPiece(accountId: string, pieces: Piece[], key: string, content: Uint8Array) {
    const piece = pieces.find((each) => each.key === key)
    if (piece?.sha256 !== sha256(content) || piece.sizeBytes !== content.length) {
      throw new ServiceError(
        422,
        'CLOUD_BACKUP_CONTENT_MISMATCH',
        'This is not what was announced.',
      )
    }
    db.run('INSERT OR IGNORE INTO backup_pieces (account_id, sha256, content) VALUES (?, ?, ?)', [
      accountId,
      piece.sha256,
      content,
    ])
  }

  function listMissing(accountId: string, pieces: Piece[]): string[] {
    const kept = db.all<{ sha256: string }>(
      'SELECT sha256 FROM backup_pieces WHERE account_id = ?',
      [accountId],
    )
    const hashes = new Set(kept.map((piece) => piece.sha256))
    return pieces.filter((piece) => !hashes.has(piece.sha256)).map(({ key }) => key)
  }

  function describeProgress(accountId: string, snapshot: SnapshotRow) {
    return {
      snapshotId: snapshot.snapshotId,
      missingChunkKeys: listMissing(accountId, chunksOf(snapshot)),
      missingAssetKeys: listMissing(accountId, assetsOf(snapshot)),
    }
  }

  function insert(accountId: string, begin: SnapshotBegin) {
    const id = randomUUID()
    db.run(
      `INSERT OR IGNORE INTO backup_snapshots
        (id, account_id, client_snapshot_id, device_id, schema_version, snapshot_hash,
         chunks_json, assets_json)
       VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
      [
        id,
        accountId,
        begin.clientSnapshotId,
        begin.deviceId,
        begin.schemaVersion,
        begin.snapshotHash,
        JSON.stringify(begin.chunks),
        JSON.stringify(begin.assets),
      ],
    )
    return id
  }

  function finalize(accountId: string, snapshotId: string): { revision: number } {
    return db.transaction(() => {
      const snapshot = find(accountId, snapshotId)
      if (snapshot.revision !== null) return { revision: snapshot.revision }
      const { missingChunkKeys, missingAssetKeys } = describeProgress(accountId, snapshot)
      if (missingChunkKeys.length + missingAssetKeys.length > 0) {
        throw new ServiceError(409, 'CLOUD_BACKUP_INCOMPLETE', 'Some of it has not arrived yet.')
      }
      const revision = (findActive(accountId)?.revision ?? 0) + 1
      db.run('UPDATE backup_snapshots SET revision = ?, finalized_at = ? WHERE id = ?', [
        revision,
        new Date(now()).toISOString(),
        snapshotId,
      ])
      return { revision }
    })
  }

  return {
    /** In words for the person: how far the newest copy is. */
    describe(accountId: string) {
      const active = findActive(accountId)
      const newest = db.first<SnapshotRow>(`${selectSnapshots} ORDER BY rowid DESC`, [accountId])
      return {
        status: !newest ? 'empty' : newest.revision === null ? 'uploading' : 'complete',
        finalizedAt: active?.finalizedAt ?? null,
        revision: active?.revision ?? 0,
      }
    },

    status(accountId: string) {
      const active = findActive(accountId)
      return { active: active ? { revision: active.revision } : null }
    },

    /** Begins an upload, or goes on with the one that the phone knows by the same name. */
    begin(accountId: string, begin: SnapshotBegin) {
      insert(accountId, begin)
      const snapshot = db.first<SnapshotRow>(`${selectSnapshots} AND client_snapshot_id = ?`, [
        accountId,
        begin.clientSnapshotId,
      ])
      return describeProgress(accountId, snapshot!)
    },

    putChunk(accountId: string, snapshotId: string, key: string, encodedRows: string) {
      const chunks = chunksOf(find(accountId, snapshotId))
      keepPiece(accountId, chunks, key, Buffer.from(encodedRows))
    },

    putAsset(accountId: string, snapshotId: string, key: string, content: Uint8Array) {
      keepPiece(accountId, assetsOf(find(accountId, snapshotId)), key, content)
    },

    finalize,

    /** Of the active snapshot under the id "current". */
    manifest(accountId: string, snapshotId: string) {
      const snapshot = find(accountId, snapshotId)
      const { snapshotId: id, revision, schemaVersion, snapshotHash } = snapshot
      if (revision === null) throw notFound()
      const assets = assetsOf(snapshot).map((asset) => ({
        ...asset,
        downloadUrl: `/cloud-backup/v2/snapshots/${id}/assets/${encodeURIComponent(asset.key)}`,
      }))
      return {
        snapshotId: id,
        revision,
        schemaVersion,
        snapshotHash,
        chunks: chunksOf(snapshot),
        assets,
      }
    },

    chunk(accountId: string, snapshotId: string, key: string): { rows: unknown[] } {
      const content = readPiece(accountId, chunksOf(find(accountId, snapshotId)), key)
      return { rows: JSON.parse(Buffer.from(content).toString()) }
    },

    asset(accountId: string, snapshotId: string, key: string) {
      const assets = assetsOf(find(accountId, snapshotId))
      const content = readPiece(accountId, assets, key)
      return { content, mimeType: assets.find((asset) => asset.key === key)!.mimeType }
    },

    history(accountId: string) {
      return listFinished(accountId)
        .slice(1)
        .map((snapshot) => {
          const expiry = new Date(snapshot.finalizedAt!)
          expiry.setUTCDate(expiry.getUTCDate() + HISTORY_DAYS)
          return {
            snapshotId: snapshot.snapshotId,
            finalizedAt: snapshot.finalizedAt,
            assetCount: assetsOf(snapshot).length,
            expiresAt: expiry.toISOString(),
            deviceId: snapshot.deviceId,
          }
        })
    },

    /** Makes an earlier snapshot the active one, as a copy of it; the one before it joins the history. */
    restore(accountId: string, snapshotId: string) {
      const snapshot = find(accountId, snapshotId)
      if (snapshot.revision === null) throw notFound()
      if (snapshot.revision === findActive(accountId)?.revision) return { snapshotId }
      const copyId = insert(accountId, {
        ...snapshot,
        clientSnapshotId: randomUUID(),
        chunks: chunksOf(snapshot),
        assets: assetsOf(snapshot),
      })
      finalize(accountId, copyId)
      return { snapshotId: copyId }
    },
  }
}

export type BackupStore = ReturnType<typeof openBackupStore>

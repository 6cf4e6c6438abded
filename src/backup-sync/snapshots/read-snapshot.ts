import { loadPersonalInfoForExport } from '@/account/personal-info-store'
import {
  BACKUP_TABLES,
  type BackupAsset,
  type BackupChunk,
  type BackupPreferences,
  type BackupRow,
  type BackupRows,
  type BackupSnapshotPayload,
  type BackupTable,
  backupRowId,
  buildChunks,
  hasImageColumn,
  IMAGE_COLUMN,
  imageExtensionOf,
  imageKey,
  imageTypeOf,
  rowsInOrder,
  snapshotManifestHash,
} from '@/backup-sync/snapshots/snapshot-format'
import type { Database, Sql } from '@/platform/database.types'
import { digest } from '@/platform/digest'
import { files } from '@/platform/files'
import type { FileInfo } from '@/platform/files.types'
import { keyValue } from '@/platform/key-value'
import { idInFileName } from '@/reports/papers/image-files'
import { cloudBackupAssetUriIsInvalidated } from '@/store/backup-signals'
import {
  isRecognizedMedicalImage,
  LOCAL_ONLY_IMAGE_TABLES,
  withoutExcludedImage,
} from '@/store/image-policy'
import { normalizeLegacyImageUri } from '@/store/image-uris'
import { assertLegacyRecoveryAllowsBackup } from '@/store/legacy-recovery-status'
import { getDb } from '@/store/local-db'
import { isRecord, parseStoredJson } from '@/store/stored-json'
import { workInSlices } from '@/store/work-in-slices'
import { runSerializedLocalWrite } from '@/store/write-queue'
import { getTrendFavorites } from '@/user-metrics/trend-favorites'

export interface LocalBackupSnapshot {
  payload: BackupSnapshotPayload
  assets: BackupAsset[]
  chunks: BackupChunk[]
  hash: string
  /** The database's revision that was read. */
  revision: number
  /** Images that the record names and the phone no longer has. The snapshot goes without them. */
  lostImages: number
}

/** Reads the whole record. Not for use inside a serialized write. */
export async function readLocalSnapshot(userId: string): Promise<LocalBackupSnapshot> {
  const db = await getDb()
  assertLegacyRecoveryAllowsBackup(userId)
  const { stored, revision } = await runSerializedLocalWrite(() => readTables(db, userId))

  const tables = emptyTables()
  const images: RowImage[] = []
  await workInSlices(rowsInOrder(stored), ({ table, row }) => {
    const image = imageOfRow(userId, table, row)
    if (image) images.push(image)
    tables[table].push(rowForBackup(table, row))
  })
  const { assets, lostImages } = await describeImages(userId, images)
  const payload = { tables, preferences: await readPreferences(userId) }
  const chunks = await buildChunks(payload)
  const hash = await snapshotManifestHash(chunks, assets)
  return { payload, assets, chunks, hash, revision, lostImages }
}

export function emptyTables() {
  const tables = BACKUP_TABLES.map((table): [BackupTable, BackupRow[]] => [table, []])
  return Object.fromEntries(tables) as Record<BackupTable, BackupRow[]>
}

/** Reports of earlier versions that the service hasn't read yet can't be restored. */
const CONDITIONS: Partial<Record<BackupTable, string>> = {
  lab_reports: "WHERE status NOT IN ('pending_sync', 'needs_attention')",
}

function readTables(db: Database, userId: string) {
  return db.transaction(async (tx) => {
    assertLegacyRecoveryAllowsBackup(userId)
    return { stored: await readRows(tx, CONDITIONS), revision: db.revision }
  })
}

export async function readRows(tx: Sql, conditions: typeof CONDITIONS = {}): Promise<BackupRows> {
  const rows = emptyTables()
  for (const table of BACKUP_TABLES) {
    const condition = conditions[table] ?? ''
    rows[table] = await tx.all(`SELECT * FROM ${table} ${condition} ORDER BY rowid`)
  }
  return rows
}

async function readPreferences(userId: string): Promise<BackupPreferences> {
  const trendFavorites = await getTrendFavorites(userId)
  const personalInfo = await loadPersonalInfoForExport(userId)
  return personalInfo ? { trendFavorites, personalInfo } : { trendFavorites }
}

/** Where a file lies on this phone means nothing to another. */
function rowForBackup(table: BackupTable, row: BackupRow): BackupRow {
  if (LOCAL_ONLY_IMAGE_TABLES.has(table)) return withoutExcludedImage(table, row) as BackupRow
  if (!hasImageColumn(table)) return row
  const sent = { ...row, [IMAGE_COLUMN]: null }
  return table === 'local_materials' ? { ...sent, id: backupRowId(table, row) } : sent
}

interface RowImage {
  key: string
  rowId: string
  uri: string
  /** What the service told of a paper's image. */
  described: { sha256?: unknown; sizeBytes?: unknown } | null
}

function imageOfRow(userId: string, table: BackupTable, row: BackupRow): RowImage | null {
  if (!hasImageColumn(table) || !isRecognizedMedicalImage(table, row)) return null
  const storedUri = row[IMAGE_COLUMN]
  if (typeof storedUri !== 'string') return null
  const uri = normalizeLegacyImageUri(storedUri, userId)
  if (!uri?.startsWith('file:')) return null
  const description = table === 'local_materials' ? parseStoredJson(String(row.image_json)) : null
  return {
    key: imageKey(table, row),
    rowId: backupRowId(table, row),
    uri,
    described: isRecord(description) ? description : null,
  }
}

/** Files are hashed once, for as long as their size and time stay. */
type HashCache = Record<string, { size: number; modified: number; sha256: string }>

async function describeImages(userId: string, images: readonly RowImage[]) {
  const cacheKey = `cloud_backup_asset_hash_cache_v1:${userId}`
  const storedCache = parseStoredJson(await keyValue.get(cacheKey))
  const known: HashCache = isRecord(storedCache) ? (storedCache as HashCache) : {}
  const cache: HashCache = {}
  const assets: BackupAsset[] = []
  let lostImages = 0

  for (const { key, rowId, uri, described } of images) {
    const file = await files.info(uri)
    if (file?.kind !== 'file' || file.size === 0) {
      lostImages += 1
      continue
    }
    const sha256 = cache[uri]?.sha256 ?? (await hashOf(userId, uri, file, known[uri]))
    cache[uri] = { size: file.size, modified: file.modifiedMs, sha256 }
    // A paper's image that isn't the one the service described is fetched anew, here and after a restore.
    if (described && (described.sha256 !== sha256 || described.sizeBytes !== file.size)) continue
    const mimeType = imageTypeOf(uri)
    assets.push({
      key,
      uri,
      name: `${idInFileName(rowId)}-${IMAGE_COLUMN}.${imageExtensionOf(mimeType)}`,
      mimeType,
      sizeBytes: file.size,
      fingerprint: sha256,
      sha256,
    })
  }
  await keyValue.set(cacheKey, JSON.stringify(cache))
  return { assets, lostImages }
}

async function hashOf(userId: string, uri: string, file: FileInfo, known?: HashCache[string]) {
  const isUnchanged =
    known?.size === file.size &&
    known.modified === file.modifiedMs &&
    !cloudBackupAssetUriIsInvalidated(userId, uri)
  return isUnchanged ? known.sha256 : digest.sha256File(uri)
}

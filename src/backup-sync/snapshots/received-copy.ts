import type { CloudBackupRestoreJournal } from '@/backup-sync/restore-barrier'
import {
  type CloudBackupApi,
  type LegacyPayload,
  type ReceivedAsset,
  type SnapshotManifest,
  unlessMissing,
} from '@/backup-sync/snapshots/cloud-backup-api'
import {
  BACKUP_TABLES,
  type BackupRow,
  type ChunkDescriptor,
  PREFERENCES_TABLE,
  stableStringify,
  utf8Size,
} from '@/backup-sync/snapshots/snapshot-format'
import { threeAtATime } from '@/backup-sync/snapshots/three-at-a-time'
import { digest } from '@/platform/digest'
import { files } from '@/platform/files'
import { isRecord, parseStoredJson } from '@/store/stored-json'

/** A copy of the record as it came from the service. */
export interface ReceivedCopy extends Pick<
  CloudBackupRestoreJournal,
  'protocol' | 'snapshotId' | 'schemaVersion' | 'revision' | 'snapshotHash'
> {
  payload: LegacyPayload
  assets: readonly ReceivedAsset[]
}

/** Gives the named snapshot, or the current copy where none is named or that one is gone; null without any. */
export async function fetchCopy(
  api: CloudBackupApi,
  userId: string,
  snapshotId?: string,
): Promise<ReceivedCopy | null> {
  const named = snapshotId ? await unlessMissing(api.manifestV2(snapshotId)) : null
  if (named) return receive(api, userId, named)
  const status = await unlessMissing(api.statusV2())
  if (status?.active) return receive(api, userId, (await api.manifestV2()).data)

  const legacy = await unlessMissing(api.get())
  if (!legacy) return null
  const name = `legacy:${legacy.revision}`
  return { ...legacy, protocol: 'v1', snapshotId: name, snapshotHash: name }
}

async function receive(
  api: CloudBackupApi,
  userId: string,
  manifest: SnapshotManifest,
): Promise<ReceivedCopy> {
  const payload = await payloadFromV2Manifest(api, userId, manifest)
  return { ...manifest, protocol: 'v2', payload }
}

async function payloadFromV2Manifest(
  api: CloudBackupApi,
  userId: string,
  { snapshotId, chunks }: SnapshotManifest,
): Promise<LegacyPayload> {
  const rowsByKey = new Map<string, readonly BackupRow[]>()
  await threeAtATime(chunks, async (chunk) => {
    rowsByKey.set(chunk.key, await fetchRows(api, userId, snapshotId, chunk))
  })

  const rowsOf = (table: string) =>
    chunks
      .filter(({ tableName }) => tableName === table)
      .sort((a, b) => a.chunkIndex - b.chunkIndex)
      .flatMap(({ key }) => rowsByKey.get(key)!)
  const preferences = parseStoredJson(String(rowsOf(PREFERENCES_TABLE)[0]?.json ?? null))
  return {
    tables: Object.fromEntries(BACKUP_TABLES.map((table) => [table, rowsOf(table)])),
    preferences: isRecord(preferences) ? preferences : {},
  }
}

/** Chunks wait here for the others: ten years take many, and the way may break off at each. */
const chunksDirectory = (userId: string) =>
  `${files.documentDirectory}cloud-restored/${userId}/chunks/`

export function removeReceivedChunks(userId: string) {
  return files.remove(chunksDirectory(userId))
}

async function fetchRows(
  api: CloudBackupApi,
  userId: string,
  snapshotId: string,
  chunk: ChunkDescriptor,
): Promise<readonly BackupRow[]> {
  const mismatch = new Error(`BACKUP_CHUNK_HASH_MISMATCH:${chunk.key}`)
  if (!/^[0-9a-f]{64}$/.test(chunk.sha256)) throw mismatch
  const uri = `${chunksDirectory(userId)}${chunk.sha256}.json`
  const kept = (await files.info(uri)) ? await files.readText(uri) : null
  if (kept !== null && (await digest.sha256(kept)) === chunk.sha256) return JSON.parse(kept)

  const { rows } = (await api.chunkV2(snapshotId, chunk.key)).data
  const text = stableStringify(rows)
  const isWhole =
    rows.length === chunk.rowCount &&
    utf8Size(text) === chunk.sizeBytes &&
    (await digest.sha256(text)) === chunk.sha256
  if (!isWhole) throw mismatch
  await files.writeText(uri, text)
  return rows
}

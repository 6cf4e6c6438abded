import {
  type CloudBackupApi,
  type LegacyPayload,
  type SnapshotManifest,
  unlessMissing,
} from '@/backup-sync/snapshots/cloud-backup-api'
import type { ReceivedCopy } from '@/backup-sync/snapshots/install-snapshot'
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
import { isRecord, parseStoredJson } from '@/store/stored-json'

/** Gives the named snapshot, or the current copy where none is named or that one is gone; null without any. */
export async function fetchCopy(
  api: CloudBackupApi,
  snapshotId?: string,
): Promise<ReceivedCopy | null> {
  const named = snapshotId ? await unlessMissing(api.manifestV2(snapshotId)) : null
  if (named) return receive(api, named)
  const status = await unlessMissing(api.statusV2())
  if (status?.active) return receive(api, (await api.manifestV2()).data)

  const legacy = await unlessMissing(api.get())
  if (!legacy) return null
  const name = `legacy:${legacy.revision}`
  return { ...legacy, protocol: 'v1', snapshotId: name, snapshotHash: name }
}

async function receive(api: CloudBackupApi, manifest: SnapshotManifest): Promise<ReceivedCopy> {
  const payload = await payloadFromV2Manifest(api, manifest)
  return { ...manifest, protocol: 'v2', payload }
}

async function payloadFromV2Manifest(
  api: CloudBackupApi,
  { snapshotId, chunks }: SnapshotManifest,
): Promise<LegacyPayload> {
  const rowsByKey = new Map<string, readonly BackupRow[]>()
  await threeAtATime(chunks, async (chunk) => {
    const { rows } = (await api.chunkV2(snapshotId, chunk.key)).data
    await assertWhole(chunk, rows)
    rowsByKey.set(chunk.key, rows)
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

async function assertWhole(chunk: ChunkDescriptor, rows: readonly BackupRow[]) {
  const text = stableStringify(rows)
  const isWhole =
    rows.length === chunk.rowCount &&
    utf8Size(text) === chunk.sizeBytes &&
    (await digest.sha256(text)) === chunk.sha256
  if (!isWhole) throw new Error(`BACKUP_CHUNK_HASH_MISMATCH:${chunk.key}`)
}

import { beforeEach, expect, test } from 'vitest'
import type { CloudBackupApi, SnapshotBegin } from '@/backup-sync/snapshots/cloud-backup-api'
import type { SnapshotUpload } from '@/backup-sync/snapshots/snapshot-upload'
import { syncInPieces } from '@/backup-sync/snapshots/upload-in-pieces'
import { captureAccountSession } from '@/store/account-session'
import { openNewRecord } from '@/user-metrics/open-record.fixture'

beforeEach(openNewRecord)

/** A service that keeps the chunks in memory. */
function createUpload(chunkCount: number) {
  const begins: SnapshotBegin[] = []
  const kept = new Set<string>()
  const answer = <Data>(data: Data) => Promise.resolve({ data, status: 200, headers: {} })
  const api: Partial<CloudBackupApi> = {
    beginV2(begin) {
      begins.push(begin)
      const missingChunkKeys = begin.chunks.map(({ key }) => key).filter((key) => !kept.has(key))
      return answer({ snapshotId: 's', missingChunkKeys, missingAssetKeys: [] })
    },
    uploadChunkV2: (_, key) => answer(kept.add(key)),
    finalizeV2: () => answer({ revision: 7 }),
  }
  const chunks = Array.from({ length: chunkCount }, (_, index) => ({
    key: `observations-${index}`,
    tableName: 'observations',
    chunkIndex: index,
    sizeBytes: 2,
    sha256: '',
    rowCount: 0,
    rows: [],
  }))
  const session = captureAccountSession()
  const upload = {
    userId: session.userId,
    session,
    api,
    snapshot: { chunks, assets: [], hash: 'hash' },
    replacement: {},
    settle: (copy: object) => Promise.resolve(copy),
  } as unknown as SnapshotUpload
  return { upload, begins, kept }
}

test('sends twelve pieces, then asks what is missing', async () => {
  const { upload, begins, kept } = createUpload(30)
  expect(await syncInPieces(upload, 6)).toEqual({ protocol: 'v2', revision: 7 })
  expect(begins).toHaveLength(3)
  expect(kept.size).toBe(30)
})

test('what a pass leaves over goes with the next one, into the same snapshot', async () => {
  const { upload, begins, kept } = createUpload(301)
  expect(await syncInPieces(upload, 0)).toEqual({ state: 'upload_pending', changed: true })
  expect(kept.size).toBe(300)
  expect(await syncInPieces(upload, 0)).toEqual({ protocol: 'v2', revision: 7 })
  expect(new Set(begins.map(({ clientSnapshotId }) => clientSnapshotId)).size).toBe(1)
})

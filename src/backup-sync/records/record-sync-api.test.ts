import { beforeEach, expect, test, vi } from 'vitest'
import { RequestFailure } from '@/account/api-client'
import {
  exchangeRecords,
  readChanges,
  type RecordSyncApi,
  stageRecordSyncBatch,
} from '@/backup-sync/records/record-sync-api'
import { digest } from '@/platform/digest'

const PART = 131_072
const ask = { deviceId: 'phone', cursor: 0 }

const nothingStaged = new RequestFailure(
  '',
  { method: 'GET', url: '', timeout: 0 },
  {
    status: 404,
    headers: {},
    data: null,
  },
)
const api = {
  exchange: vi.fn<RecordSyncApi['exchange']>(async () => ({ acks: [] })),
  stage: vi.fn<RecordSyncApi['stage']>(async () => {}),
  stagedParts: vi.fn<RecordSyncApi['stagedParts']>(),
  part: vi.fn<RecordSyncApi['part']>(async (_, index) => ({ body: ['[1', ',2', ']'][index]! })),
} satisfies Partial<RecordSyncApi>
const service = api as unknown as RecordSyncApi

beforeEach(() => {
  vi.clearAllMocks()
  api.stagedParts.mockRejectedValue(nothingStaged)
})

const mutation = (id: string) => ({
  mutationId: id,
  entityType: 'medications',
  entityId: id,
  baseRevision: 0,
})

test.each([
  ['50 changes', 50, 0, false],
  ['51 changes', 51, 0, true],
  ['as many bytes as one request takes', 1, 524_288, false],
  ['one byte more', 1, 524_289, true],
])('%s go in one request or in parts before it', async (_, count, bytes, isStaged) => {
  const mutations = Array.from({ length: count }, (__, index) => mutation(String(index)))
  const missing = bytes - JSON.stringify(mutations).length
  // Letters of three bytes, and what is left of single ones.
  if (missing > 0)
    mutations[0]!.entityId += '药'.repeat(Math.floor(missing / 3)) + 'x'.repeat(missing % 3)
  await exchangeRecords(service, mutations, ask)
  const [request] = api.exchange.mock.calls[0]!
  expect(request.mutations).toHaveLength(isStaged ? 0 : count)
  expect(Boolean(request.stagedBatchId)).toBe(isStaged)
})

test('a batch goes in parts of one length, and only those that the service lacks', async () => {
  const text = 'x'.repeat(PART * 2) + 'y'
  api.stagedParts.mockResolvedValue({
    parts: [
      { partIndex: 0, partCount: 3 },
      { partIndex: 1, partCount: 5 },
    ],
  })
  const id = await stageRecordSyncBatch(service, text)
  expect(id).toBe(await digest.sha256(text))
  expect(api.stage.mock.calls).toEqual([
    [id, 1, 3, 'x'.repeat(PART)],
    [id, 2, 3, 'y'],
  ])
  await expect(stageRecordSyncBatch(service, 'x'.repeat(PART * 512 + 1))).rejects.toThrow(
    'RECORD_SYNC_BATCH_TOO_LARGE',
  )
  api.stagedParts.mockResolvedValue({ parts: null })
  await expect(stageRecordSyncBatch(service, text)).rejects.toThrow(
    'RECORD_SYNC_STAGING_RESPONSE_INVALID',
  )
})

test('changes that come in parts are joined in their order, and checked', async () => {
  const sha256 = await digest.sha256('[1,2]')
  const download = { revision: 7, parts: 3, sha256 }
  expect(await readChanges(service, { acks: [], nextCursor: 5, download })).toEqual({
    changes: [1, 2],
    nextCursor: 7,
  })
  const damaged = { ...download, parts: 2 }
  await expect(readChanges(service, { acks: [], download: damaged })).rejects.toThrow(
    'RECORD_SYNC_PARTS_CHANGED',
  )
})

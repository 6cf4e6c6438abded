import { accountApiClient, isRequestFailure } from '@/account/api-client'
import { servicePathOf } from '@/account/service-path'
import { runImageTransfer } from '@/account/transfer-queues'
import type {
  RecordSyncChange,
  RecordSyncExchangeRequest,
  RecordSyncExchangeResponse,
  RecordSyncMutation,
} from '@/backup-sync/records/protocol'
import { imageExtensionOf, imageTypeOf, utf8Size } from '@/backup-sync/snapshots/snapshot-format'
import { digest } from '@/platform/digest'
import type { AccountSession } from '@/store/account-session'

const MOST_INLINE_MUTATIONS = 50
const MOST_INLINE_BYTES = 524_288
const PART_LENGTH = 131_072
const MOST_PARTS = 512

/** The column of a row at the service that an image belongs to. */
export interface ImagePlace {
  entityType: string
  entityId: string
  columnName: string
}

interface ImageAnswer {
  id?: string
  mimeType?: string
}

export function createRecordSyncApi(session: AccountSession) {
  const client = accountApiClient(session)
  return {
    exchange: async (request: RecordSyncExchangeRequest) =>
      (await client.post<RecordSyncExchangeResponse>('/sync/exchange', request)).data,
    async stage(batchId: string, partIndex: number, partCount: number, body: string) {
      await client.post('/sync/parts', { batchId, partIndex, partCount, body })
    },
    stagedParts: async (batchId: string) =>
      (await client.get<{ parts: unknown }>(servicePathOf('sync/parts', batchId))).data,
    part: async (revision: number, index: number) =>
      (await client.get<{ body: string }>(`/sync/commits/${revision}/parts/${index}`)).data,
    prepareAsset: async (place: ImagePlace, sha256: string) =>
      (
        await client.post<ImageAnswer & { uploadRequired?: boolean }>('/sync/assets/prepare', {
          ...place,
          sha256,
        })
      ).data,
    /** `beforeSend` runs when the upload's turn has come. */
    uploadAsset({ entityType, entityId, columnName }: ImagePlace, image: UploadedImage) {
      const contentType = imageTypeOf(image.uri)
      const form = [
        { name: 'entityType', value: entityType },
        { name: 'entityId', value: entityId },
        { name: 'columnName', value: columnName },
        { name: 'sha256', value: image.sha256 },
        {
          name: 'file',
          fileUri: image.uri,
          fileName: `asset.${imageExtensionOf(contentType)}`,
          contentType,
        },
      ]
      return runImageTransfer(async () => {
        await image.beforeSend()
        return (await client.post<ImageAnswer>('/sync/assets', { form })).data
      })
    },
  }
}

interface UploadedImage {
  uri: string
  sha256: string
  beforeSend(): Promise<void>
}

export type RecordSyncApi = ReturnType<typeof createRecordSyncApi>

/** Sends the changes, in parts before the exchange when they are too many for one request. */
export async function exchangeRecords(
  api: RecordSyncApi,
  mutations: RecordSyncMutation[],
  request: Pick<RecordSyncExchangeRequest, 'deviceId' | 'cursor' | 'epoch'>,
): Promise<RecordSyncExchangeResponse> {
  const text = JSON.stringify(mutations)
  const isSmall = mutations.length <= MOST_INLINE_MUTATIONS && utf8Size(text) <= MOST_INLINE_BYTES
  const { deviceId, cursor, epoch } = request
  return api.exchange({
    protocolVersion: 2,
    deviceId,
    cursor,
    mutations: isSmall ? mutations : [],
    stagedBatchId: isSmall ? undefined : await stageRecordSyncBatch(api, text),
    epoch,
  })
}

/** A batch that was broken off goes on where it stopped: the same changes have the same id. */
export async function stageRecordSyncBatch(api: RecordSyncApi, text: string): Promise<string> {
  const batchId = await digest.sha256(text)
  const partCount = Math.ceil(text.length / PART_LENGTH)
  if (partCount > MOST_PARTS) throw new Error('RECORD_SYNC_BATCH_TOO_LARGE')
  const staged = await listStagedParts(api, batchId, partCount)
  for (let index = 0; index < partCount; index++) {
    if (staged.has(index)) continue
    const body = text.slice(index * PART_LENGTH, (index + 1) * PART_LENGTH)
    await api.stage(batchId, index, partCount, body)
  }
  return batchId
}

async function listStagedParts(api: RecordSyncApi, batchId: string, partCount: number) {
  const answer = await api.stagedParts(batchId).catch((error: unknown) => {
    if (isRequestFailure(error, 404)) return { parts: [] }
    throw error
  })
  const parts = answer?.parts
  if (!Array.isArray(parts)) throw new Error('RECORD_SYNC_STAGING_RESPONSE_INVALID')
  return new Set(
    parts.filter((part) => part?.partCount === partCount).map((part) => part.partIndex),
  )
}

/** The changes of an answer, and the revision that the phone has with them. */
export async function readChanges(
  api: RecordSyncApi,
  { changes = [], nextCursor, download }: RecordSyncExchangeResponse,
): Promise<{ changes: RecordSyncChange[]; nextCursor?: number }> {
  if (!download) return { changes, nextCursor }
  const { revision, parts, sha256 } = download
  let text = ''
  for (let index = 0; index < parts; index++) text += (await api.part(revision, index)).body
  if (sha256 && (await digest.sha256(text)) !== sha256) throw new Error('RECORD_SYNC_PARTS_CHANGED')
  return { changes: JSON.parse(text), nextCursor: revision }
}

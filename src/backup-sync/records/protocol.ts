import type { RecordPatch, SyncedRow } from '@/store/record-patch'

// What the phone and the service tell each other of the record's rows. An entity is a row under the id that it has
// on every phone of the account.

/** One change that this phone sends: the row is gone, or this is new in it. */
export interface RecordSyncMutation {
  /** Sent again it is the same change, which the service makes only once. */
  mutationId: string
  entityType: string
  entityId: string
  /** The service's state of the row that the change was made on; 0 for a row that the phone never received. */
  baseRevision: number
  deleted?: true
  patch?: RecordPatch
}

/** The service's present state of a row. */
export interface RecordSyncChange {
  entityType: string
  entityId: string
  revision: number
  deleted?: boolean
  /** The payload is a patch over the state that the phone received last. */
  patch?: boolean
  /** A deletion has that of the row before it. */
  payload: SyncedRow
}

/** An image at the service, as the row that it belongs to names it. */
export interface RemoteAssetRef {
  id: string
  /** Null as long as the service hasn't looked at it. */
  sha256: string | null
  verification?: 'pending'
  mimeType: string
}

export interface RecordSyncExchangeRequest {
  protocolVersion: 2
  deviceId: string
  /** The last revision that the phone has. */
  cursor: number
  mutations: RecordSyncMutation[]
  /** Names the mutations when they were too many for one request. */
  stagedBatchId?: string
  /** Changes when the service has lost or dropped the account's data. */
  epoch?: string
}

export interface RecordSyncExchangeResponse {
  /** The service exchanges nothing with this account: now, or at all where `available` is false. */
  state?: 'paused'
  available?: boolean
  /** The phone must send its whole record again, under the new epoch. */
  reset?: boolean
  epoch?: string
  changes?: RecordSyncChange[]
  nextCursor?: number
  /** Stands for changes that are too many for one answer. */
  download?: { revision: number; parts: number; sha256?: string }
  acks: { mutationId: string; revision: number }[]
  hasMore?: boolean
}

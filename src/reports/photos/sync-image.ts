import { clock } from '@/platform/clock'
import { files } from '@/platform/files'
import { type AccountSession, assertAccountSession } from '@/store/account-session'
import { normalizeLegacyImageUri } from '@/store/image-uris'
import { getDb } from '@/store/local-db'

export type SyncImageTable = 'lab_reports' | 'medical_records' | 'medical_documents'

export interface SyncImageState {
  /** The image as a file on this phone. */
  uri: string | null
  /** While there is none: how far sync has got with it; null when nothing is known of an image. */
  state: 'queued' | 'transferring' | 'failed' | null
}

export const NO_SYNC_IMAGE: SyncImageState = { uri: null, state: null }

/** While images change one after the other, as when a new phone fetches them all, it reads once in this time. */
const GATHER_MS = 200

/** Tells now and after every change how a record's image is; ends, as its screen does, with the returned call. */
export function followSyncImage(
  table: SyncImageTable,
  id: string,
  session: AccountSession,
  tell: (image: SyncImageState) => void,
): () => void {
  let isOver = false
  let isStale = true
  let isReading = false
  let unsubscribe = () => {}

  async function follow() {
    if (isReading) return
    isReading = true
    while (isStale && !isOver) {
      isStale = false
      // What can't be read now leaves on the screen what is there.
      const image = await readSyncImage(table, id, session).catch(() => null)
      if (image && !isOver) tell(image)
      await new Promise((resolve) => setTimeout(resolve, GATHER_MS))
    }
    isReading = false
  }

  async function start() {
    const db = await getDb()
    assertAccountSession(session)
    if (isOver) return
    unsubscribe = db.subscribe(() => {
      isStale = true
      void follow()
    })
    void follow()
    // The image that somebody waits for is the next to be transferred.
    await db.run(
      'UPDATE record_sync_asset_jobs SET priority = ? WHERE entity_type = ? AND entity_id = ?',
      [clock.now(), table, id],
    )
  }
  // Without a record there is nothing to follow; without its place in the queue the image comes later.
  start().catch(() => {})
  return () => {
    isOver = true
    unsubscribe()
  }
}

async function readSyncImage(
  table: SyncImageTable,
  id: string,
  session: AccountSession,
): Promise<SyncImageState | null> {
  const db = await getDb()
  assertAccountSession(session)
  const isRecord = table === 'lab_reports' ? 'id = ?1 OR server_id = ?1' : 'id = ?1'
  const found = await db.first<{
    imageUri: string | null
    status: SyncImageState['state']
    agreedJson: string | null
  }>(
    `SELECT
      coalesce(
        (SELECT image_uri FROM ${table} WHERE ${isRecord}),
        -- A paper that has yet to be saved.
        (SELECT image_uri FROM local_materials WHERE kind || 's' = ?2 AND source_id = ?1)
      ) AS imageUri,
      (SELECT status FROM record_sync_asset_jobs
        WHERE entity_type = ?2 AND entity_id = ?1 ORDER BY direction LIMIT 1) AS status,
      (SELECT payload_json FROM record_sync_shadow
        WHERE entity_type = ?2 AND entity_id = ?1) AS agreedJson`,
    [id, table],
  )
  const uri = normalizeLegacyImageUri(found?.imageUri, session.userId)
  const file = uri ? await files.info(uri).catch(() => null) : null
  assertAccountSession(session)
  if (file?.size) return { uri, state: null }
  return { uri: null, state: found?.status ?? (isExpected(found?.agreedJson) ? 'queued' : null) }
}

/** Whether the record, as last agreed with the service, has an image that this phone lacks. */
function isExpected(agreedJson: string | null | undefined) {
  const agreed = JSON.parse(agreedJson ?? '{}')
  return Boolean(agreed.__asset_image_uri || agreed.__asset_pending_image_uri)
}

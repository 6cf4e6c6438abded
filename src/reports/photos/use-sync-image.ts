import { useEffect, useState } from 'react'
import {
  followSyncImage,
  NO_SYNC_IMAGE,
  type SyncImageState,
  type SyncImageTable,
} from '@/reports/photos/sync-image'
import { captureAccountSession } from '@/store/account-session'

/** The image of a record on this phone, or how far sync has got with it. It appears when it arrives. */
export function useSyncImage(table: SyncImageTable, id: string | null): SyncImageState {
  const session = captureAccountSession()
  const key = `${session.generation}:${table}:${id}`
  const [found, setFound] = useState({ key, image: NO_SYNC_IMAGE })
  useEffect(() => {
    if (!id) return
    return followSyncImage(table, id, session, (image) =>
      setFound((before) => {
        const { uri, state } = before.image
        // Most changes of the record are none of this image, and the screen needn't be drawn for them.
        const isSame = before.key === key && uri === image.uri && state === image.state
        return isSame ? before : { key, image }
      }),
    )
  }, [key, table, id, session])
  return found.key === key ? found.image : NO_SYNC_IMAGE
}

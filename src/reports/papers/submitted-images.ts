import { files } from '@/platform/files'
import {
  type AccountSession,
  assertAccountSession,
  captureAccountSession,
} from '@/store/account-session'
import { newId, nowISO } from '@/store/ids-and-times'
import { getDb } from '@/store/local-db'
import { changeRecord } from '@/store/record-change'

/**
 * Keeps a copy of what the person sends in. What the service reads from it comes back under another id, and
 * then this is its image.
 */
export async function prepareSubmittedMaterialImage(
  source: string,
  session: AccountSession = captureAccountSession(),
) {
  assertAccountSession(session)
  const id = newId()
  const extension = /\.(pdf|png|jpe?g|heic|webp)$/i.exec(source)?.[1] ?? 'jpg'
  const uri = `${files.documentDirectory}submitted-materials/${session.userId}/${id}.${extension}`
  try {
    await files.copy(source, uri)
    const size = (await files.info(uri))?.size
    if (!size || size !== (await files.info(source))?.size) {
      throw new Error('LOCAL_MATERIAL_IMAGE_COPY_FAILED')
    }
    await changeRecord(session, (tx) =>
      tx.run('INSERT INTO local_upload_assets (id, image_uri, created_at) VALUES (?, ?, ?)', [
        id,
        uri,
        nowISO(),
      ]),
    )
  } catch (error) {
    await files.remove(uri).catch(() => {
      // The failure that led here says more.
    })
    throw error
  }
  return { id, uri }
}

/** Puts the copy under the id that the service has given the paper by now. */
export async function bindSubmittedMaterialImage(
  fromId: string,
  toId: string,
  session: AccountSession = captureAccountSession(),
) {
  if (fromId === toId) return
  await changeRecord(session, async (tx) => {
    const deleted = await tx.first(
      "SELECT 1 FROM local_materials WHERE source_id = ? AND state = 'deleted'",
      [toId],
    )
    if (deleted) return
    // Sync knows a row by its id, so it must see one come and one go.
    await tx.run(
      `INSERT INTO local_upload_assets (id, image_uri, created_at)
        SELECT ?, image_uri, created_at FROM local_upload_assets WHERE id = ?
        ON CONFLICT DO NOTHING`,
      [toId, fromId],
    )
    await tx.run('DELETE FROM local_upload_assets WHERE id = ?', [fromId])
  })
}

/** Removes a copy that was not sent after all. */
export async function discardSubmittedMaterialImage(
  { id, uri }: { id: string; uri: string },
  session: AccountSession,
) {
  const { changes } = await changeRecord(session, (tx) =>
    tx.run('DELETE FROM local_upload_assets WHERE id = ?', [id]),
  )
  // Otherwise it has arrived meanwhile, and is the image of a paper.
  if (changes > 0) await files.remove(uri)
}

export async function submittedMaterialImageUri(sourceId: string): Promise<string | null> {
  const db = await getDb()
  const row = await db.first<{ uri: string }>(
    'SELECT image_uri AS uri FROM local_upload_assets WHERE id = ?',
    [sourceId],
  )
  return row?.uri ?? null
}

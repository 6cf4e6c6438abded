import { removeDayBegunWith } from '@/check-in/check-in-store'
import { cleanUnreferencedDailyPhotos, persistDailyRecordPhotos } from '@/check-in/day-photo-files'
import type { PhotoTag } from '@/check-in/photos/photo-tags'
import type { Sql } from '@/platform/database.types'
import { files } from '@/platform/files'
import type { PickedImage } from '@/platform/image-picker.types'
import { pictures } from '@/platform/pictures'
import { type AccountSession, captureAccountSession } from '@/store/account-session'
import { newId, nowISO } from '@/store/ids-and-times'
import { getDb } from '@/store/local-db'
import { changeRecord } from '@/store/record-change'
import { markDirty } from '@/store/view-dirty-flags'

/** A photo of a day. It stays on this phone. */
export interface LocalPhoto {
  id: string
  serverId: string | null
  checkInDate: string
  uri: string
  /** A small copy; none of photos that were added later to a past day. */
  thumbUri: string | null
  capturedAt: string
  /** A `PhotoTag`, or what an older version wrote. */
  tag: string | null
  bodyPart: string | null
  caption: string | null
  createdAt: string
  updatedAt: string
}

interface LocalPhotoInput {
  checkInDate: string
  uri: string
  thumbUri?: string | null
  capturedAt: string
  tag?: PhotoTag | null
  bodyPart?: string | null
  caption?: string | null
}

/** What is missing stays; null clears. */
interface LocalPhotoPatch {
  tag?: PhotoTag | null
  bodyPart?: string | null
  caption?: string | null
}

const PHOTO_COLUMNS = `id, server_id AS serverId, check_in_date AS checkInDate, uri, thumb_uri AS thumbUri,
  captured_at AS capturedAt, tag, body_part AS bodyPart, caption, created_at AS createdAt,
  updated_at AS updatedAt`

export const photosApi = {
  listForDate: async (date: string) => ({ data: await listLocalPhotosForDate(date) }),
  create: async (input: LocalPhotoInput) => ({ data: await createLocalPhoto(input) }),
  update: async (id: string, patch: LocalPhotoPatch) => ({
    data: await updateLocalPhoto(id, patch),
  }),
  delete: async (id: string) => ({ data: await deleteLocalPhoto(id) }),
}

/** Those of all days, in the order they were taken. */
export async function listLocalPhotos(): Promise<LocalPhoto[]> {
  const db = await getDb()
  return db.all(`SELECT ${PHOTO_COLUMNS} FROM photos ORDER BY captured_at, id`)
}

/** In the order they were taken. */
export async function listLocalPhotosForDate(date: string): Promise<LocalPhoto[]> {
  const db = await getDb()
  return db.all(
    `SELECT ${PHOTO_COLUMNS} FROM photos WHERE check_in_date = ? ORDER BY captured_at, id`,
    [date],
  )
}

/**
 * Keeps a picture with a small copy as a photo of the day, for the account that was selected when the person
 * went to pick it. The picture's own file goes.
 */
export async function addPickedPhoto(
  session: AccountSession,
  { uri }: PickedImage,
  checkInDate: string,
  tag: PhotoTag | null,
): Promise<LocalPhoto> {
  const loose = [uri]
  try {
    const thumbnail = await pictures.toJpeg(uri, { quality: 0.75, maxWidth: 192 })
    loose.push(thumbnail.uri)
    const [kept] = await persistDailyRecordPhotos(session.userId!, [
      { uri, thumbUri: thumbnail.uri },
    ])
    try {
      return await createLocalPhoto({ ...kept!, checkInDate, capturedAt: nowISO(), tag }, session)
    } catch (error) {
      for (const copy of [kept!.uri, kept!.thumbUri!]) await files.remove(copy)
      throw error
    }
  } finally {
    for (const file of loose) {
      await files.remove(file).catch(() => {
        // The photo is kept all the same. What stays of the loose one goes at the next start.
      })
    }
  }
}

export async function createLocalPhoto(
  input: LocalPhotoInput,
  session = captureAccountSession(),
): Promise<LocalPhoto> {
  const now = nowISO()
  const photo: LocalPhoto = {
    id: newId(),
    serverId: null,
    checkInDate: input.checkInDate,
    uri: input.uri,
    thumbUri: input.thumbUri ?? null,
    capturedAt: input.capturedAt,
    tag: input.tag ?? null,
    bodyPart: input.bodyPart ?? null,
    caption: input.caption ?? null,
    createdAt: now,
    updatedAt: now,
  }
  await changeRecord(session, (tx) =>
    tx.run(
      `INSERT INTO photos (id, server_id, check_in_date, uri, thumb_uri, captured_at, tag, body_part,
        caption, created_at, updated_at) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
      Object.values(photo),
    ),
  )
  markDirty('timeline')
  return photo
}

export async function updateLocalPhoto(id: string, patch: LocalPhotoPatch): Promise<LocalPhoto> {
  const photo = await changeRecord(captureAccountSession(), async (tx) => {
    const changed = { ...(await readPhoto(tx, id)), ...patch, updatedAt: nowISO() }
    await tx.run(
      'UPDATE photos SET tag = ?, body_part = ?, caption = ?, updated_at = ? WHERE id = ?',
      [changed.tag, changed.bodyPart, changed.caption, changed.updatedAt, id],
    )
    return changed
  })
  markDirty('timeline')
  return photo
}

/** With its files, where they lie among those of this account, and with the day that was begun for it. */
export async function deleteLocalPhoto(id: string) {
  const session = captureAccountSession()
  const deleted = await changeRecord(session, (tx) =>
    tx.first<Pick<LocalPhoto, 'uri' | 'thumbUri' | 'createdAt'> & { date: string }>(
      `DELETE FROM photos WHERE id = ?
        RETURNING uri, thumb_uri AS thumbUri, created_at AS createdAt, check_in_date AS date`,
      [id],
    ),
  )
  if (deleted)
    await removeDayBegunWith(session, deleted).catch(() => {
      // The photo is gone all the same, and its files have to follow.
    })
  markDirty('timeline')
  if (deleted) await cleanUnreferencedDailyPhotos(session.userId!, [deleted.uri, deleted.thumbUri])
}

/** How many photos since that day have each tag. */
export async function countLocalPhotoTagsSince(date: string): Promise<Record<string, number>> {
  const db = await getDb()
  const counts = await db.all<{ tag: string; count: number }>(
    `SELECT tag, count(*) AS count FROM photos
      WHERE check_in_date >= ? AND tag IS NOT NULL GROUP BY tag`,
    [date],
  )
  return Object.fromEntries(counts.map(({ tag, count }) => [tag, count]))
}

async function readPhoto(db: Sql, id: string): Promise<LocalPhoto> {
  const photo = await db.first<LocalPhoto>(`SELECT ${PHOTO_COLUMNS} FROM photos WHERE id = ?`, [id])
  if (!photo) throw new Error('Photo not found')
  return photo
}

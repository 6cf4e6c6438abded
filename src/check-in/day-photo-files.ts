import { files } from '@/platform/files'
import { imageExtension } from '@/reports/papers/image-files'
import { deleteLocalImageIfUnreferenced } from '@/reports/papers/unreferenced-images'
import { assertAccountSession, captureAccountSession } from '@/store/account-session'
import { newId } from '@/store/ids-and-times'
import { legacyImageRelativePath } from '@/store/image-uris'

/** Where the photos of days and their small copies lie. */
export const dayPhotoDirectory = (userId: string) =>
  `${files.documentDirectory}daily-record-photos/${userId}/`

/**
 * Gives the photos with copies of their files that stay: all or, when one fails, none. The files that they came
 * in remain the caller's. To be called before their rows are written.
 */
export async function persistDailyRecordPhotos<
  Photo extends { uri: string; thumbUri?: string | null },
>(userId: string, photos: readonly Photo[]): Promise<Photo[]> {
  assertAccountSession(captureAccountSession(), userId)
  const copies: string[] = []
  const keep = async (uri: string) => {
    const copy = `${dayPhotoDirectory(userId)}${newId()}.${imageExtension(uri)}`
    copies.push(copy)
    await files.copy(uri, copy)
    return copy
  }
  try {
    const kept: Photo[] = []
    for (const photo of photos) {
      const uri = await keep(photo.uri)
      kept.push({ ...photo, uri, thumbUri: photo.thumbUri ? await keep(photo.thumbUri) : null })
    }
    return kept
  } catch (error) {
    for (const copy of copies) {
      await files.remove(copy).catch(() => {
        // The failure that led here says more.
      })
    }
    throw error
  }
}

/** Where photos of days lie, or have come back to from an older file; only those of this account count. */
const DAY_PHOTO = /^(daily-record-photos|legacy-recovered)\//

/** Removes those of the files that lie there and that no photo needs any more. To be called after the deletion. */
export async function cleanUnreferencedDailyPhotos(
  userId: string,
  uris: readonly (string | null)[],
) {
  for (const uri of uris) {
    // A stored address may be anything.
    const isDayPhoto = DAY_PHOTO.test(legacyImageRelativePath(uri, userId) ?? '')
    if (isDayPhoto) await deleteLocalImageIfUnreferenced(uri, userId)
  }
}

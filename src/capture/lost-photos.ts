import { files } from '@/platform/files'
import { imagePicker } from '@/platform/image-picker'
import type { PickedImage } from '@/platform/image-picker.types'
import { takeIn } from '@/platform/picked-picture'
import { type AccountSession, captureAccountSession } from '@/store/account-session'
import { createObservableState } from '@/ui/observable-state'

const directoryOf = ({ userId }: AccountSession) =>
  `${files.documentDirectory}lost-photos/${userId}/`

/** How many were found at the start, which may take longer than the way to where they are offered. */
export const foundLostPhotos = createObservableState(0)

/**
 * Phones with little memory end the app behind its camera, and the photo finds nobody who waits for it. It
 * belongs to the account that was signed in: called once at the start, before anybody else can be.
 */
export async function keepLostPhotos(session: AccountSession = captureAccountSession()) {
  const photos = await imagePicker.findLostPhotos()
  for (const photo of photos) {
    if (session.userId) await files.move(photo, directoryOf(session) + photo.split('/').at(-1))
    else await files.remove(photo)
  }
  foundLostPhotos.setState(photos.length)
}

/** The account's photos that wait to be offered. Image views can show them, but nothing else may use them. */
export async function listLostPhotos(
  session: AccountSession = captureAccountSession(),
): Promise<string[]> {
  const directory = directoryOf(session)
  const names = session.userId ? await files.list(directory) : []
  return names.map((name) => directory + encodeURIComponent(name))
}

/** Gives a lost photo as `pickImage` would have given it; from then on it is the caller's. */
export async function takeLostPhoto(photo: string, quality = 0.9): Promise<PickedImage> {
  const image = await takeIn(photo, quality)
  await discardLostPhoto(photo)
  return image
}

export const discardLostPhoto = (photo: string) => files.remove(photo)

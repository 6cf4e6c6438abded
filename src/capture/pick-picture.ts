import { newPicture } from '@/capture/captured-picture'
import { keepPicture } from '@/capture/lost-photos'
import { captureAccountSession } from '@/store/account-session'
import { pickImage } from '@/ui/pick-image'

/** Has the person take or choose one picture of a paper; null when they did neither. */
export async function pickPicture(source: 'camera' | 'album') {
  const session = captureAccountSession()
  const image = await pickImage(source === 'camera' ? 'camera' : 'gallery', 0.85)
  const picture = image && (await keepPicture(newPicture(image.uri, source), session))
  // Whoever is signed in by now has not taken it.
  return captureAccountSession() === session ? picture : null
}

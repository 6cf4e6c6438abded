import { type CapturedPicture, newPicture } from '@/capture/captured-picture'
import { discardLostPhoto, keepPicture, type LostPhoto } from '@/capture/lost-photos'
import { renderRedactedCopy } from '@/capture/privacy-mask/redacted-copy'
import { takeIn } from '@/platform/picked-picture'
import { pictures } from '@/platform/pictures'

/** Gives a photo that was left behind for the preview, with all that was painted over by then. */
export async function openLostPhoto({ uri, note }: LostPhoto): Promise<CapturedPicture> {
  if (!note) {
    const image = await takeIn(uri, 0.85)
    const picture = await keepPicture(newPicture(image.uri, 'camera'))
    await discardLostPhoto(uri)
    return picture
  }
  const { source, masks } = note
  const picture = { ...newPicture(uri, source), masks }
  if (masks.length === 0) return picture
  const size = await pictures.measure(uri)
  const copy = await renderRedactedCopy({ sourceUri: uri, size, masks })
  return { ...picture, uri: copy.uri }
}

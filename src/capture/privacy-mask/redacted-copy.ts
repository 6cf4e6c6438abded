import { coveredPixels } from '@/capture/privacy-mask/mask-pixels'
import type { PrivacyRedaction } from '@/capture/privacy-mask/privacy-redaction'
import { files } from '@/platform/files'
import { LOOSE_PICTURES } from '@/platform/loose-pictures'
import { pictures } from '@/platform/pictures'
import type { Picture, PictureSize } from '@/platform/pictures.types'
import { random } from '@/platform/random'

interface Rendering {
  sourceUri: string
  /** The picture's size as the person saw it while covering. */
  size: PictureSize
  masks: readonly PrivacyRedaction[]
}

/** A new picture with white over all that the masks cover; fails with "PRIVACY_REDACTION_EXPORT_FAILED". */
export async function renderRedactedCopy({ sourceUri, size, masks }: Rendering): Promise<Picture> {
  try {
    const copy = await pictures.cover(sourceUri, (copySize) => {
      // Drawn lying on its side, for one, the picture would get its masks in the wrong places.
      const sameShape =
        Math.abs(copySize.width * size.height - copySize.height * size.width) <=
        Math.max(size.width, size.height)
      if (!sameShape) throw new Error('PICTURE_SIZE_CHANGED')
      return coveredPixels(masks, copySize)
    })
    const uri = `${LOOSE_PICTURES}privacy-redacted-${random.uuid()}.png`
    await files.move(copy.uri, uri)
    return { ...copy, uri }
  } catch (cause) {
    throw new Error('PRIVACY_REDACTION_EXPORT_FAILED', { cause })
  }
}

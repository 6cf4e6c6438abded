import { files } from '@/platform/files'
import { pictures } from '@/platform/pictures'
import type { PictureSize } from '@/platform/pictures.types'
import { prepareSubmittedMaterialImage } from '@/reports/papers/submitted-images'
import type { AccountSession } from '@/store/account-session'

export const OCR_IMAGE_PREPROCESSING = {
  version: 2,
  baseLongEdge: 2048,
  minimumShortEdge: 1200,
  absoluteLongEdge: 4096,
  jpegQuality: 0.85,
} as const

const WIDTH_OF_UNKNOWN_SIZE = 1600

/**
 * The width at which small print stays readable and a photo is quick to send; null where it has no more than
 * that already. A narrow picture, such as a receipt, may be longer than others.
 */
export function getOcrResizeWidth(width: number, height: number): number | null {
  const isSize = [width, height].every((side) => Number.isFinite(side) && side > 0)
  if (!isSize) return null
  const { baseLongEdge, minimumShortEdge, absoluteLongEdge } = OCR_IMAGE_PREPROCESSING
  const [short, long] = [Math.min(width, height), Math.max(width, height)]
  const scale = Math.min(
    absoluteLongEdge / long,
    Math.max(baseLongEdge / long, minimumShortEdge / short),
  )
  return scale >= 1 ? null : Math.round(width * scale)
}

export async function getImageDimensions(uri: string): Promise<PictureSize | null> {
  const size = await pictures.measure(uri).catch(() => null)
  return size && size.width > 0 && size.height > 0 ? size : null
}

/** Keeps a copy of the picture as it will be sent. */
export async function prepareOcrImage(uri: string, session: AccountSession) {
  const size = await getImageDimensions(uri)
  const maxWidth = size ? getOcrResizeWidth(size.width, size.height) : WIDTH_OF_UNKNOWN_SIZE
  const image = await pictures.toJpeg(uri, {
    quality: OCR_IMAGE_PREPROCESSING.jpegQuality,
    maxWidth: maxWidth ?? undefined,
  })
  try {
    return await prepareSubmittedMaterialImage(image.uri, session)
  } finally {
    await files.remove(image.uri)
  }
}

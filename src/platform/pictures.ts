import { ImageManipulator, SaveFormat } from 'expo-image-manipulator'
import { Image } from 'react-native'
import { files } from '@/platform/files'
import type { Pictures } from '@/platform/pictures.types'

function unreadable(cause: unknown): never {
  throw new Error('PICTURE_UNREADABLE', { cause })
}

export const pictures: Pictures = {
  measure: (uri) => Image.getSize(uri).catch(unreadable),
  async toJpeg(uri, { quality, maxWidth }) {
    const context = ImageManipulator.manipulate(uri, { maxWidth })
    try {
      const image = await context.renderAsync().catch(unreadable)
      try {
        const saved = await image.saveAsync({ compress: quality, format: SaveFormat.JPEG })
        await checkEnd(saved.uri)
        return { uri: saved.uri, width: saved.width, height: saved.height }
      } finally {
        // It takes 4 bytes a pixel until then.
        image.release()
      }
    } finally {
      context.release()
    }
  },
}

/** On a full disk the library writes as much as fits and says nothing. */
async function checkEnd(uri: string) {
  const size = (await files.info(uri))?.size ?? 0
  const [first, second] = size > 2 ? await files.readBytes(uri, size - 2, 2) : []
  if (first === 0xff && second === 0xd9) return
  await files.remove(uri)
  throw new Error('FILE_NOT_WHOLE')
}

import { files } from '@/platform/files'
import type { Pictures, PictureSize } from '@/platform/pictures.types'
import { random } from '@/platform/random'

/** What the canvases of the browser and of Node have in common. */
interface Canvas<Source> {
  getContext(kind: '2d'): {
    fillStyle: unknown
    imageSmoothingQuality: string
    fillRect(x: number, y: number, width: number, height: number): void
    drawImage(source: Source, x: number, y: number, width: number, height: number): void
  } | null
}

interface CanvasCalls<Source extends PictureSize, Own extends Canvas<Source>> {
  /** Upright, whatever the file says of how the camera was held. */
  decode(uri: string): Promise<Source>
  createCanvas(width: number, height: number): Own
  encodeJpeg(canvas: Own, quality: number): Promise<Uint8Array>
}

export function picturesOnCanvas<Source extends PictureSize, Own extends Canvas<Source>>({
  decode,
  createCanvas,
  encodeJpeg,
}: CanvasCalls<Source, Own>): Pictures {
  async function open(uri: string): Promise<Source> {
    try {
      return await decode(uri)
    } catch (cause) {
      throw new Error('PICTURE_UNREADABLE', { cause })
    }
  }

  return {
    async measure(uri) {
      const { width, height } = await open(uri)
      return { width, height }
    },
    async toJpeg(source, { quality, maxWidth = Infinity }) {
      const picture = await open(source)
      const scale = Math.min(1, maxWidth / picture.width)
      const width = Math.round(picture.width * scale)
      const height = Math.max(1, Math.round(picture.height * scale))
      const canvas = createCanvas(width, height)
      const context = canvas.getContext('2d')!
      context.fillStyle = '#fff'
      context.fillRect(0, 0, width, height)
      context.imageSmoothingQuality = 'high'
      context.drawImage(picture, 0, 0, width, height)
      const uri = `${files.cacheDirectory}pictures/${random.uuid()}.jpg`
      await files.writeBytes(uri, await encodeJpeg(canvas, quality))
      return { uri, width, height }
    },
  }
}

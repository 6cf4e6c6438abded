import { files } from '@/platform/files'
import { LOOSE_PICTURES } from '@/platform/loose-pictures'
import { paintablePieces, paintableSize, sizeAround } from '@/platform/picture-area'
import type { Picture, Pictures, PictureSize } from '@/platform/pictures.types'
import { random } from '@/platform/random'

interface CanvasContext<Source> {
  fillStyle: unknown
  imageSmoothingQuality: string
  fillRect(x: number, y: number, width: number, height: number): void
  drawImage(source: Source, x: number, y: number, width: number, height: number): void
}

/** What the canvases of the browser and of Node have in common. */
interface Canvas<Source> {
  getContext(kind: '2d'): CanvasContext<Source> | null
}

interface CanvasCalls<Source extends PictureSize, Own extends Canvas<Source>> {
  /** Upright, whatever the file says of how the camera was held. */
  decode(uri: string): Promise<Source>
  createCanvas(width: number, height: number): Own
  /** As a JPEG of a quality from 0 to 1, or as a PNG without one. */
  encode(canvas: Own, jpegQuality?: number): Promise<Uint8Array>
}

export function picturesOnCanvas<Source extends PictureSize, Own extends Canvas<Source>>({
  decode,
  createCanvas,
  encode,
}: CanvasCalls<Source, Own>): Pictures {
  async function open(uri: string): Promise<Source> {
    try {
      return await decode(uri)
    } catch (cause) {
      throw new Error('PICTURE_UNREADABLE', { cause })
    }
  }

  async function paint(
    { width, height }: PictureSize,
    draw: (context: CanvasContext<Source>) => void | Promise<void>,
    jpegQuality?: number,
  ): Promise<Picture> {
    const canvas = createCanvas(width, height)
    const context = canvas.getContext('2d')!
    context.fillStyle = '#fff'
    context.fillRect(0, 0, width, height)
    context.imageSmoothingQuality = 'high'
    await draw(context)
    const ending = jpegQuality === undefined ? 'png' : 'jpg'
    const uri = `${LOOSE_PICTURES}${random.uuid()}.${ending}`
    await files.writeBytes(uri, await encode(canvas, jpegQuality))
    return { uri, width, height }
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
      const draw = (context: CanvasContext<Source>) =>
        context.drawImage(picture, 0, 0, width, height)
      return paint({ width, height }, draw, quality)
    },
    async cover(uri, findCovers) {
      const picture = await open(uri)
      const size = paintableSize(picture)
      const covers = findCovers(size)
      return paint(size, (context) => {
        context.drawImage(picture, 0, 0, size.width, size.height)
        for (const { x, y, width, height } of covers) context.fillRect(x, y, width, height)
      })
    },
    join(places, quality) {
      const pieces = paintablePieces(places)
      return paint(
        sizeAround(pieces),
        async (context) => {
          // One at a time: each decoded picture takes much memory.
          for (const { uri, x, y, width, height } of pieces)
            context.drawImage(await open(uri), x, y, width, height)
        },
        quality,
      )
    },
  }
}

import { openStoredFile } from '@/platform/files.web'
import { picturesOnCanvas } from '@/platform/pictures-canvas'

export const pictures = picturesOnCanvas({
  async decode(uri) {
    const file = await openStoredFile(uri)
    if (!file) throw new Error('FILE_NOT_FOUND')
    return createImageBitmap(file)
  },
  createCanvas: (width, height) => new OffscreenCanvas(width, height),
  async encode(canvas, quality) {
    const type = quality === undefined ? 'image/png' : 'image/jpeg'
    const blob = await canvas.convertToBlob({ type, quality })
    return new Uint8Array(await blob.arrayBuffer())
  },
})

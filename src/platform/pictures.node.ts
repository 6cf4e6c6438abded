import { type Canvas, createCanvas, loadImage } from '@napi-rs/canvas'
import { files } from '@/platform/files'
import { picturesOnCanvas } from '@/platform/pictures-canvas'

export const pictures = picturesOnCanvas({
  decode: async (uri) => loadImage(await files.readBytes(uri)),
  createCanvas: (width, height): Canvas => createCanvas(width, height),
  encode: (canvas, jpegQuality) =>
    jpegQuality === undefined
      ? canvas.encode('png')
      : canvas.encode('jpeg', Math.round(jpegQuality * 100)),
})

import { type ExpoWebGLRenderingContext, GLView } from 'expo-gl'
import { ImageManipulator, SaveFormat, type SaveOptions } from 'expo-image-manipulator'
import { Image } from 'react-native'
import { files } from '@/platform/files'
import { LOOSE_PICTURES } from '@/platform/loose-pictures'
import { paintablePieces, paintableSize, sizeAround } from '@/platform/picture-area'
import type { Picture, Pictures, PictureSize } from '@/platform/pictures.types'

function unreadable(cause: unknown): never {
  throw new Error('PICTURE_UNREADABLE', { cause })
}

const measure = (uri: string): Promise<PictureSize> => Image.getSize(uri).catch(unreadable)

/** Writes the picture anew and upright: within the largest size, or stretched to an exact one. */
async function encode(
  uri: string,
  options: SaveOptions & { largest?: Partial<PictureSize>; exact?: PictureSize },
): Promise<Picture> {
  const { largest, exact, ...saveOptions } = options
  const context = ImageManipulator.manipulate(uri, {
    maxWidth: largest?.width,
    maxHeight: largest?.height,
  })
  try {
    if (exact) context.resize({ width: exact.width, height: exact.height })
    const image = await context.renderAsync().catch(unreadable)
    try {
      const { uri, width, height } = await image.saveAsync(saveOptions)
      return { uri: await takeOver(uri), width, height }
    } finally {
      // It takes 4 bytes a pixel until then.
      image.release()
    }
  } finally {
    context.release()
  }
}

/** Gives what a library has saved a place among the loose pictures. */
async function takeOver(saved: string): Promise<string> {
  const size = (await files.info(saved))?.size ?? 0
  const end = size > 2 ? [...(await files.readBytes(saved, size - 2, 2))].join() : ''
  // On a full disk the libraries write as much as fits and say nothing.
  if (end !== (isPng(saved) ? '96,130' : '255,217')) {
    await files.remove(saved)
    throw new Error('FILE_NOT_WHOLE')
  }
  const uri = LOOSE_PICTURES + saved.split('/').at(-1)
  await files.move(saved, uri)
  return uri
}

const isPng = (uri: string) => /\.png$/i.test(uri)

type GL = ExpoWebGLRenderingContext

async function withGraphics<Result>(work: (gl: GL) => Promise<Result>): Promise<Result> {
  const gl = await GLView.createContextAsync()
  try {
    gl.bindFramebuffer(gl.FRAMEBUFFER, gl.createFramebuffer())
    return await work(gl)
  } finally {
    await GLView.destroyContextAsync(gl)
  }
}

/** Makes the texture what is painted on and read from. */
function select(gl: GL, texture: WebGLTexture) {
  gl.framebufferTexture2D(gl.FRAMEBUFFER, gl.COLOR_ATTACHMENT0, gl.TEXTURE_2D, texture, 0)
  // A file that can't be read gives an empty texture and no error.
  if (gl.checkFramebufferStatus(gl.FRAMEBUFFER) !== gl.FRAMEBUFFER_COMPLETE)
    throw new Error('PICTURE_UNREADABLE')
}

/**
 * Runs with the picture as the selected texture. The graphics read JPEG and PNG only and leave them lying as the
 * camera was held, so they get a file of their own.
 */
async function withTexture<Result>(
  gl: GL,
  uri: string,
  size: Pick<Parameters<typeof encode>[1], 'largest' | 'exact'>,
  work: (picture: Picture) => Result,
): Promise<Awaited<Result>> {
  const format = isPng(uri) ? SaveFormat.PNG : SaveFormat.JPEG
  const picture = await encode(uri, { ...size, format, compress: 1 })
  const texture = gl.createTexture()
  try {
    gl.bindTexture(gl.TEXTURE_2D, texture)
    // The phone takes the address of a file where a browser takes an image.
    const source = { localUri: picture.uri } as unknown as ImageBitmap
    gl.texImage2D(gl.TEXTURE_2D, 0, gl.RGBA, gl.RGBA, gl.UNSIGNED_BYTE, source)
    select(gl, texture)
    return await work(picture)
  } finally {
    gl.deleteTexture(texture)
    await files.remove(picture.uri)
  }
}

async function save(
  gl: GL,
  { width, height }: PictureSize,
  options: { format: 'png' | 'jpeg'; compress?: number },
): Promise<Picture> {
  if (gl.getError() !== gl.NO_ERROR) throw new Error('PICTURE_NOT_PAINTED')
  // Its first row is the picture's, other than in a view.
  const rect = { x: 0, y: 0, width, height }
  const { localUri } = await GLView.takeSnapshotAsync(gl, { ...options, rect, flip: true })
  return { uri: await takeOver(localUri), width, height }
}

export const pictures: Pictures = {
  measure,
  toJpeg: (uri, { quality, maxWidth }) =>
    encode(uri, { largest: { width: maxWidth }, compress: quality, format: SaveFormat.JPEG }),
  cover: (uri, findCovers) =>
    withGraphics(async (gl) => {
      const largest = paintableSize(await measure(uri), gl.getParameter(gl.MAX_TEXTURE_SIZE))
      return withTexture(gl, uri, { largest }, (picture) => {
        gl.enable(gl.SCISSOR_TEST)
        gl.clearColor(1, 1, 1, 1)
        for (const { x, y, width, height } of findCovers(picture)) {
          gl.scissor(x, y, width, height)
          gl.clear(gl.COLOR_BUFFER_BIT)
        }
        return save(gl, picture, { format: 'png' })
      })
    }),
  join: (places, quality) =>
    withGraphics(async (gl) => {
      const pieces = paintablePieces(places, gl.getParameter(gl.MAX_TEXTURE_SIZE))
      const size = sizeAround(pieces)
      const whole = gl.createTexture()
      gl.bindTexture(gl.TEXTURE_2D, whole)
      const { width, height } = size
      const { TEXTURE_2D, RGBA, UNSIGNED_BYTE } = gl
      gl.texImage2D(TEXTURE_2D, 0, RGBA, width, height, 0, RGBA, UNSIGNED_BYTE, null)
      for (const piece of pieces)
        await withTexture(gl, piece.uri, { exact: piece }, () => {
          gl.bindTexture(TEXTURE_2D, whole)
          gl.copyTexSubImage2D(TEXTURE_2D, 0, piece.x, piece.y, 0, 0, piece.width, piece.height)
        })
      select(gl, whole)
      return save(gl, size, { format: 'jpeg', compress: quality })
    }),
}

import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { type Canvas, createCanvas, Image as Picture, loadImage } from '@napi-rs/canvas'
import { files } from '@/platform/files'
import { random } from '@/platform/random'

/** What the phone's libraries for pictures do, on canvases: for tests of the code that calls them. */

async function save(canvas: Canvas, format: string) {
  const uri = `${files.cacheDirectory}phone/${random.uuid()}.${format}`
  await files.writeBytes(
    uri,
    await (format === 'png' ? canvas.encode('png') : canvas.encode('jpeg', 100)),
  )
  return { uri, localUri: uri, width: canvas.width, height: canvas.height }
}

const decode = async (uri: string) => loadImage(await files.readBytes(uri))

export const Image = {
  async getSize(uri: string) {
    const { width, height } = await decode(uri)
    return { width, height }
  },
}

export const SaveFormat = { PNG: 'png', JPEG: 'jpeg' }

export const ImageManipulator = {
  manipulate(uri: string, largest: { maxWidth?: number; maxHeight?: number }) {
    let exact: { width: number; height: number } | undefined
    return {
      resize(size: typeof exact) {
        exact = size
      },
      async renderAsync() {
        const picture = await decode(uri)
        const { maxWidth = Infinity, maxHeight = Infinity } = largest
        const scale = Math.min(1, maxWidth / picture.width, maxHeight / picture.height)
        const width = exact?.width ?? Math.round(picture.width * scale)
        const height = exact?.height ?? Math.round(picture.height * scale)
        const canvas = createCanvas(width, height)
        canvas.getContext('2d').drawImage(picture, 0, 0, width, height)
        const saveAsync = ({ format }: { format: string }) => save(canvas, format)
        return { saveAsync, release() {} }
      },
      release() {},
    }
  },
}

interface Texture {
  /** None while nothing that can be read was put there. */
  canvas?: Canvas
}

/** Row 0 is the first of a file here, as in the phone's textures. */
function createGraphics() {
  let bound: Texture = {}
  let selected: Texture = {}
  let area: [number, number, number, number] = [0, 0, 0, 0]
  return {
    TEXTURE_2D: 'texture',
    FRAMEBUFFER_COMPLETE: 'complete',
    MAX_TEXTURE_SIZE: 'largest',
    NO_ERROR: 0,
    getParameter: () => 4096,
    getError: () => 0,
    createFramebuffer: () => ({}),
    bindFramebuffer() {},
    createTexture: (): Texture => ({}),
    deleteTexture() {},
    bindTexture(_: unknown, texture: Texture) {
      bound = texture
    },
    texImage2D(...values: unknown[]) {
      const source = values.at(-1) as { localUri: string } | null
      if (!source) {
        bound.canvas = createCanvas(values[3] as number, values[4] as number)
        return
      }
      const picture = new Picture()
      picture.src = readFileSync(fileURLToPath(source.localUri))
      bound.canvas = createCanvas(picture.width, picture.height)
      bound.canvas.getContext('2d').drawImage(picture, 0, 0)
    },
    framebufferTexture2D(...values: unknown[]) {
      selected = values[3] as Texture
    },
    checkFramebufferStatus: () => (selected.canvas ? 'complete' : 'incomplete'),
    copyTexSubImage2D(...values: unknown[]) {
      const [x, y, fromX, fromY, width, height] = values.slice(2) as number[]
      const context = bound.canvas!.getContext('2d')
      context.drawImage(selected.canvas!, fromX!, fromY!, width!, height!, x!, y!, width!, height!)
    },
    enable() {},
    clearColor() {},
    scissor(...next: typeof area) {
      area = next
    },
    clear() {
      const context = selected.canvas!.getContext('2d')
      context.fillStyle = '#fff'
      context.fillRect(...area)
    },
    snapshot: (format: string) => save(selected.canvas!, format),
  }
}

export const GLView = {
  createContextAsync: async () => createGraphics(),
  async destroyContextAsync() {},
  takeSnapshotAsync: (gl: ReturnType<typeof createGraphics>, { format }: { format: string }) =>
    gl.snapshot(format),
}

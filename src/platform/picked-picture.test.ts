import { createCanvas, loadImage } from '@napi-rs/canvas'
import { expect, onTestFinished, test, vi } from 'vitest'
import { cameraPhoto, secrets } from '@/platform/camera-photo.fixture'
import { files } from '@/platform/files'
import { takeIn, takeInAll } from '@/platform/picked-picture'
import { readTimeTaken } from '@/platform/picture-notes'
import { pictures } from '@/platform/pictures'

const source = `${files.cacheDirectory}from-the-phone.jpeg`
const takenAt = new Date('2024-03-05T10:11:12').toISOString()

async function readPixels(bytes: Uint8Array): Promise<Uint8ClampedArray> {
  const picture = await loadImage(bytes)
  const context = createCanvas(picture.width, picture.height).getContext('2d')
  context.drawImage(picture, 0, 0)
  return context.getImageData(0, 0, picture.width, picture.height).data
}

test.each([false, true])(
  'a photo keeps its pixels and the way it stands, and no notes (little endian: %j)',
  async (isLittleEndian) => {
    const photo = await cameraPhoto({ isLittleEndian })
    await files.writeBytes(source, photo)
    const image = await takeIn(source)
    expect(image).toMatchObject({ width: 20, height: 40, takenAt })
    expect(image.uri).toMatch(/\.jpg$/)

    const kept = await files.readBytes(image.uri)
    expect(await readPixels(kept)).toEqual(await readPixels(photo))
    for (const secret of secrets) {
      expect(Buffer.from(photo).includes(secret)).toBe(true)
      expect(Buffer.from(kept).includes(secret)).toBe(false)
    }
  },
)

test('encoded anew, a photo stands upright by itself', async () => {
  await files.writeBytes(source, await cameraPhoto())
  const image = await takeIn(source, 0.8)
  expect(image).toMatchObject({ width: 20, height: 40, takenAt })
  const kept = await files.readBytes(image.uri)
  expect(Buffer.from(kept).includes('Exif')).toBe(false)
  const [red, , blue] = await readPixels(kept)
  expect([red! > 200, blue! < 50]).toEqual([true, true])
})

test('a screenshot stays a PNG, without what programs write into it', async () => {
  const screenshot = await createCanvas(8, 4).encode('png')
  const note = Buffer.from('\0\0\0\x0btEXtAuthor\0Ana_\0\0\0\0', 'latin1')
  const afterHeader = 8 + 25
  await files.writeBytes(
    source,
    Buffer.concat([screenshot.subarray(0, afterHeader), note, screenshot.subarray(afterHeader)]),
  )
  const image = await takeIn(source)
  expect(image).toMatchObject({ width: 8, height: 4, takenAt: null })
  expect(image.uri).toMatch(/\.png$/)
  const kept = await files.readBytes(image.uri)
  expect(await readPixels(kept)).toEqual(await readPixels(screenshot))
  expect(Buffer.from(kept).includes('Ana')).toBe(false)
})

test('whatever else the phone stores becomes a JPEG, also under the name of one', async () => {
  await files.writeBytes(source, await createCanvas(8, 4).encode('webp'))
  const { uri } = await takeIn(source)
  expect([...(await files.readBytes(uri, 0, 3))]).toEqual([0xff, 0xd8, 0xff])
})

test('the time is found in files that hold their notes elsewhere', async () => {
  const contents = Buffer.from('ftypheic infeExif\0\0\0\0\x15infe')
  expect(readTimeTaken(Buffer.concat([contents, await cameraPhoto()]))).toBe(takenAt)
})

test('what is no picture fails in the words that screens look for', async () => {
  await files.writeText(source, 'no picture')
  await expect(takeIn(source)).rejects.toThrow('Failed to read picked image')
})

test('a photo that finds no room on the disk fails in the same words', async () => {
  await files.writeBytes(source, await cameraPhoto())
  const write = vi.spyOn(files, 'writeBytes').mockRejectedValue(new Error('FILE_NOT_WHOLE'))
  onTestFinished(() => write.mockRestore())
  await expect(takeIn(source)).rejects.toThrow('Failed to read picked image')
})

test('of several pictures none stays behind when one is unreadable', async () => {
  const sources = ['a', 'b'].map((name) => `${files.cacheDirectory}chosen/${name}`)
  await files.writeBytes(sources[0]!, await cameraPhoto())
  await files.writeText(sources[1]!, 'no picture')
  const taken = () => files.list(`${files.cacheDirectory}pictures/`)
  const before = await taken()
  await expect(takeInAll(sources)).rejects.toThrow('Failed to read picked image')
  expect(await taken()).toEqual(before)
  expect(await files.list(`${files.cacheDirectory}chosen/`)).toEqual([])
})

test('a picture is reduced to a width, and never enlarged', async () => {
  await files.writeBytes(source, await createCanvas(400, 100).encode('png'))
  const widths = [100, 800].map(async (maxWidth) => {
    const { width, height, uri } = await pictures.toJpeg(source, { quality: 0.8, maxWidth })
    expect(await pictures.measure(uri)).toEqual({ width, height })
    return [width, height]
  })
  expect(await Promise.all(widths)).toEqual([
    [100, 25],
    [400, 100],
  ])
})

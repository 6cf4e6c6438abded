import { createCanvas, loadImage } from '@napi-rs/canvas'
import { describe, expect, test, vi } from 'vitest'
import { cameraPhoto } from '@/platform/camera-photo.fixture'
import { files } from '@/platform/files'
import { paintablePieces, paintableSize, sizeAround } from '@/platform/picture-area'
import { pictures } from '@/platform/pictures'
import { pictures as picturesOfPhone } from '@/platform/pictures.ts'

vi.mock('expo-gl', () => import('@/platform/phone-graphics.fixture'))
vi.mock('expo-image-manipulator', () => import('@/platform/phone-graphics.fixture'))
vi.mock('react-native', () => import('@/platform/phone-graphics.fixture'))

async function makePicture(colour: string, width: number, height: number) {
  const canvas = createCanvas(width, height)
  const context = canvas.getContext('2d')
  context.fillStyle = colour
  context.fillRect(0, 0, width, height)
  const uri = `${files.cacheDirectory}${colour}.png`
  await files.writeBytes(uri, await canvas.encode('png'))
  return uri
}

/** One letter a pixel, one text a row. */
async function readRows(uri: string) {
  const picture = await loadImage(await files.readBytes(uri))
  const context = createCanvas(picture.width, picture.height).getContext('2d')
  context.drawImage(picture, 0, 0)
  const { data } = context.getImageData(0, 0, picture.width, picture.height)
  const letter = (x: number, y: number) => {
    const [red, green, blue] = data.slice((y * picture.width + x) * 4)
    if (red! > 200) return green! > 200 ? 'w' : 'r'
    return blue! > 200 ? 'b' : '?'
  }
  return Array.from({ length: picture.height }, (_, y) =>
    Array.from({ length: picture.width }, (__, x) => letter(x, y)).join(''),
  )
}

describe.each([
  ['here', pictures],
  ['on the phone', picturesOfPhone],
])('%s', (_, { cover, join }) => {
  test('exactly the pixels of the rectangles turn white', async () => {
    const copy = await cover(await makePicture('red', 6, 4), ({ width }) => [
      { x: 1, y: 1, width: 2, height: 2 },
      { x: width - 1, y: 0, width: 1, height: 1 },
    ])
    expect(await readRows(copy.uri)).toEqual(['rrrrrw', 'rwwrrr', 'rwwrrr', 'rrrrrr'])
  })

  test('the rectangles are found on the upright photo', async () => {
    const photo = `${files.cacheDirectory}photo.jpg`
    await files.writeBytes(photo, await cameraPhoto())
    const copy = await cover(photo, (size) => {
      expect(size).toMatchObject({ width: 20, height: 40 })
      return []
    })
    expect(copy).toMatchObject({ width: 20, height: 40 })
  })

  test('joined pictures fill their places, and an unreadable one leaves no gap', async () => {
    const [red, blue] = [await makePicture('red', 2, 2), await makePicture('blue', 9, 9)]
    const pieces = [
      { uri: red, x: 0, y: 0, width: 16, height: 16 },
      { uri: blue, x: 0, y: 16, width: 16, height: 8 },
    ]
    const joined = await join(pieces, 1)
    expect(joined).toMatchObject({ width: 16, height: 24 })
    const rows = await readRows(joined.uri)
    expect([rows[0], rows[15], rows[16], rows[23]]).toEqual(
      ['r', 'r', 'b', 'b'].map((letter) => letter.repeat(16)),
    )
    await files.writeText(blue, 'no picture')
    await expect(join(pieces, 1)).rejects.toThrow('PICTURE_UNREADABLE')
  })

  test('nothing but the new pictures is left behind', async () => {
    const red = await makePicture('red', 6, 4)
    const list = async () => (await files.list(`${files.cacheDirectory}phone/`)).length
    const before = await list()
    await cover(red, () => [])
    await join([{ uri: red, x: 0, y: 0, width: 6, height: 4 }], 1)
    expect(await list()).toBeLessThanOrEqual(before + 2)
  })
})

test.each([
  ['a photo of 12 megapixels', 4032, 3024, Infinity, 4032, 3024],
  ['one of 50 megapixels', 8192, 6144, Infinity, 4096, 3072],
  ['a long picture where sides are limited', 1000, 10_000, 4096, 409, 4096],
])('%s is painted on at the size that phones can hold', (_, width, height, longest, ...size) => {
  const paintable = paintableSize({ width, height }, longest)
  expect([paintable.width, paintable.height]).toEqual(size)
})

test('two very long screenshots are joined side by side at a size that phones can hold', () => {
  const size = { width: 1081, height: 12_000 }
  const pieces = [
    { x: 0, y: 0, ...size },
    { x: 1081, y: 0, ...size },
  ]
  const [left, right] = paintablePieces(pieces)
  expect(left!.x + left!.width).toBe(right!.x)
  const whole = sizeAround([left!, right!])
  expect(whole.width * whole.height).toBeLessThanOrEqual(4096 * 3072)
  expect(whole.width / whole.height).toBeCloseTo(2162 / 12_000, 2)
  expect(sizeAround(paintablePieces(pieces, 4096)).height).toBeLessThanOrEqual(4096)
  expect(paintablePieces([{ x: 0, y: 3, width: 540, height: 1200 }])).toEqual([
    { x: 0, y: 3, width: 540, height: 1200 },
  ])
})

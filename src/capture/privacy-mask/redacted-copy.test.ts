import { createCanvas, loadImage } from '@napi-rs/canvas'
import { expect, test } from 'vitest'
import { createPrivacyStroke } from '@/capture/privacy-mask/privacy-redaction'
import { renderRedactedCopy } from '@/capture/privacy-mask/redacted-copy'
import { cameraPhoto } from '@/platform/camera-photo.fixture'
import { files } from '@/platform/files'

const sourceUri = `${files.cacheDirectory}photo.jpg`
const masks = [createPrivacyStroke('corner', [{ x: 0, y: 0 }], 0.2)]

test('a copy is covered where the person painted, and the photo stays as it was', async () => {
  const photo = await cameraPhoto()
  await files.writeBytes(sourceUri, photo)
  const size = { width: 20, height: 40 }
  const copy = await renderRedactedCopy({ sourceUri, size, masks })
  expect(copy).toMatchObject(size)

  const context = createCanvas(20, 40).getContext('2d')
  context.drawImage(await loadImage(await files.readBytes(copy.uri)), 0, 0)
  const readPixel = (x: number, y: number) => [...context.getImageData(x, y, 1, 1).data]
  expect(readPixel(0, 0)).toEqual([255, 255, 255, 255])
  expect(readPixel(10, 10)).not.toEqual([255, 255, 255, 255])
  expect(await files.readBytes(sourceUri)).toEqual(new Uint8Array(photo))
})

test.each([
  ['that lies on its side', async () => cameraPhoto(), { width: 40, height: 20 }],
  ['that can’t be read', async () => Uint8Array.of(1, 2, 3), { width: 20, height: 40 }],
])('of a photo %s there is no copy', async (_, makePhoto, size) => {
  await files.writeBytes(sourceUri, await makePhoto())
  const before = await files.list(files.cacheDirectory)
  const copying = renderRedactedCopy({ sourceUri, size, masks })
  await expect(copying).rejects.toThrow('PRIVACY_REDACTION_EXPORT_FAILED')
  expect(await files.list(files.cacheDirectory)).toEqual(before)
})

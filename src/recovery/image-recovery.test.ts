import { expect, test } from 'vitest'
import { digest } from '@/platform/digest'
import { files } from '@/platform/files'
import { createLegacyImageRecoverySession } from '@/recovery/image-recovery'

const documents = files.documentDirectory
const earlier = 'file:///old/Documents/'
const recover = createLegacyImageRecoverySession('ana')

interface Wish {
  sha256?: string
  size?: number
  allowCopy?: boolean
  copyKey?: string
}

const find = (uri: string, { sha256, size, allowCopy = true, copyKey }: Wish = {}) =>
  recover(uri, 'ana', sha256 ?? null, size ?? null, 0, { allowCopy, copyKey: copyKey ?? null })

test('an image is found where it lies since the app has moved, and copied only for a key', async () => {
  await files.writeText(`${documents}photos/IMG_1.JPEG`, 'skin')
  const found = `${documents}photos/IMG_1.JPEG`
  expect(await find(`${earlier}photos/IMG_1.JPEG`)).toEqual({ uri: found, size: 4, mode: 'linked' })

  const copy = await find(`${earlier}photos/IMG_1.JPEG`, { copyKey: 'photos:p1:uri' })
  expect(copy).toEqual({
    uri: `${documents}legacy-recovered/ana/${await digest.sha256('ana\0photos:p1:uri')}/original.jpeg`,
    size: 4,
    mode: 'copied',
    sha256: await digest.sha256('skin'),
  })
  expect(await files.readText(copy.uri)).toBe('skin')
  expect(await files.list(copy.uri.replace(/[^/]+$/, ''))).toEqual(['original.jpeg'])
  // Once the row names the copy, the copy is what a later pass finds.
  expect(await find(copy.uri, { copyKey: 'photos:p1:uri' })).toEqual(copy)

  await files.writeText(found, 'arms')
  await expect(find(found, { copyKey: 'photos:p1:uri' })).rejects.toThrow(
    'LEGACY_IMAGE_COPY_INCOMPLETE',
  )
  expect(await files.readText(copy.uri)).toBe('skin')
  expect(await files.readText(found)).toBe('arms')
})

test('a damaged copy is made anew from an image that is known to be the same', async () => {
  const found = `${documents}photos/known.jpg`
  await files.writeText(found, 'skin')
  const copy = await find(found, { copyKey: 'photos:p2:uri' })
  await files.writeText(copy.uri, 'sk')
  await expect(find(found, { copyKey: 'photos:p2:uri' })).rejects.toThrow(
    'LEGACY_IMAGE_COPY_INCOMPLETE',
  )
  expect(await find(found, { copyKey: 'photos:p2:uri', sha256: copy.sha256 })).toEqual(copy)
  expect(await files.readText(copy.uri)).toBe('skin')
})

test.each<[string, string, Wish, string]>([
  ['of another account', 'daily-record-photos/ben/a.jpg', {}, 'LEGACY_IMAGE_UNTRUSTED_PATH'],
  ['that is gone', 'photos/gone.jpg', {}, 'LEGACY_IMAGE_MISSING'],
  ['that is empty', 'photos/empty.jpg', {}, 'LEGACY_IMAGE_MISSING'],
  ['of another size', 'photos/a.jpg', { size: 7 }, 'LEGACY_IMAGE_HASH_MISMATCH'],
  [
    'with other bytes',
    'photos/a.jpg',
    { sha256: 'f00', copyKey: 'k' },
    'LEGACY_IMAGE_HASH_MISMATCH',
  ],
  [
    'to be copied later',
    'photos/a.jpg',
    { allowCopy: false, copyKey: 'k' },
    'LEGACY_IMAGE_COPY_PENDING',
  ],
])('an image %s is not recovered', async (_, path, wish, code) => {
  await files.writeText(`${documents}photos/a.jpg`, 'skin')
  await files.writeText(`${documents}photos/empty.jpg`, '')
  await files.writeText(`${documents}daily-record-photos/ben/a.jpg`, 'skin')
  await expect(find(documents + path, wish)).rejects.toThrow(code)
})

test('only files of the record are recovered, and only for the account of the pass', async () => {
  for (const uri of ['https://host/a.jpg', `${files.cacheDirectory}a.jpg`]) {
    await expect(find(uri)).rejects.toThrow('LEGACY_IMAGE_UNTRUSTED_PATH')
  }
  const ofBen = recover(`${documents}photos/a.jpg`, 'ben', null, null, 0, {
    allowCopy: true,
    copyKey: null,
  })
  await expect(ofBen).rejects.toThrow('LEGACY_ACCOUNT_CHANGED')
})

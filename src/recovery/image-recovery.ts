import { digest } from '@/platform/digest'
import { files } from '@/platform/files'
import type { RecoveredImage, RecoverImage } from '@/recovery/image-recovery.types'
import { legacyImageRelativePath, normalizeLegacyImageUri } from '@/store/image-uris'

/**
 * Finds the images of older rows for one account: where they lie by now or, for one with a copy key, as a checked
 * copy of its own. A key always leads to the same copy. The found file itself is only read.
 */
export function createLegacyImageRecoverySession(sessionUserId: string): RecoverImage {
  return async (storedUri, userId, expectedSha256, expectedSize, _, { allowCopy, copyKey }) => {
    if (userId !== sessionUserId) throw new Error('LEGACY_ACCOUNT_CHANGED')
    const path = legacyImageRelativePath(storedUri, userId)
    const uri = normalizeLegacyImageUri(storedUri, userId)
    if (!path || !uri) throw new Error('LEGACY_IMAGE_UNTRUSTED_PATH')

    const file = await files.info(uri)
    if (file?.kind !== 'file' || !file.size) throw new Error('LEGACY_IMAGE_MISSING')
    const { size } = file
    if (size !== (expectedSize ?? size)) throw new Error('LEGACY_IMAGE_HASH_MISMATCH')
    if (copyKey === null) return { uri, size, mode: 'linked' }

    if (!allowCopy) throw new Error('LEGACY_IMAGE_COPY_PENDING')
    const sha256 = await digest.sha256File(uri)
    if (sha256 !== (expectedSha256 ?? sha256)) throw new Error('LEGACY_IMAGE_HASH_MISMATCH')
    const name = await digest.sha256(`${userId}\0${copyKey}`)
    const directory = `${files.documentDirectory}legacy-recovered/${userId}/${name}/`
    const copy: RecoveredImage = {
      uri: `${directory}original.${extensionOf(path)}`,
      size,
      mode: 'copied',
      sha256,
    }
    const isKnown = expectedSha256 !== null
    await keepCopy(uri, copy, { isKnown, passingUri: `${directory}copy.part` }).catch(() => {
      throw new Error('LEGACY_IMAGE_COPY_INCOMPLETE')
    })
    return copy
  }
}

/** Under its name stands only what was checked. */
async function keepCopy(
  from: string,
  copy: RecoveredImage,
  { isKnown, passingUri }: { isKnown: boolean; passingUri: string },
) {
  if (await files.info(copy.uri)) {
    if ((await digest.sha256File(copy.uri)) === copy.sha256) return
    // Only where the content of the image is known, it must be the copy that was damaged.
    if (!isKnown) throw new Error('COPY_DIFFERS')
  }
  await files.copy(from, passingUri)
  if ((await digest.sha256File(passingUri)) !== copy.sha256) throw new Error('COPY_DIFFERS')
  await files.move(passingUri, copy.uri)
}

function extensionOf(path: string) {
  const [, extension = 'bin'] = /\.([a-z\d]{1,8})$/i.exec(path) ?? []
  return extension.toLowerCase()
}

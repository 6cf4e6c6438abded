import { CryptoDigestAlgorithm, digest as digestBytes, digestStringAsync } from 'expo-crypto'
import { File } from 'expo-file-system'
import type { Digest } from '@/platform/digest.types'
import { hashUnchanged } from '@/platform/file-hash'
import { toHex } from '@/platform/hex'

export const digest: Digest = {
  sha256: async (content) =>
    typeof content === 'string'
      ? digestStringAsync(CryptoDigestAlgorithm.SHA256, content)
      : toHex(await digestBytes(CryptoDigestAlgorithm.SHA256, content as Uint8Array<ArrayBuffer>)),
  sha256File: (uri) => hashUnchanged(uri, () => new File(uri).digest('SHA-256')),
}

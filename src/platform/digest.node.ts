import { createHash } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { fileURLToPath } from 'node:url'
import type { Digest } from '@/platform/digest.types'
import { hashUnchanged } from '@/platform/file-hash'

export const digest: Digest = {
  sha256: async (content) => createHash('sha256').update(content).digest('hex'),
  sha256File: (uri) =>
    hashUnchanged(uri, async () => {
      const hash = createHash('sha256')
      for await (const piece of createReadStream(fileURLToPath(uri))) hash.update(piece)
      return hash.digest('hex')
    }),
}

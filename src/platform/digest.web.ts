import type { Digest } from '@/platform/digest.types'
import { hashUnchanged } from '@/platform/file-hash'
import { files } from '@/platform/files'
import { toHex } from '@/platform/hex'

async function sha256(content: string | Uint8Array) {
  const bytes = typeof content === 'string' ? new TextEncoder().encode(content) : content
  return toHex(await crypto.subtle.digest('SHA-256', bytes as Uint8Array<ArrayBuffer>))
}

export const digest: Digest = {
  sha256,
  // The browser's own hash takes no pieces. A photo fits into memory, and this is far faster than a script.
  sha256File: (uri) => hashUnchanged(uri, async () => sha256(await files.readBytes(uri))),
}

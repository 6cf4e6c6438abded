import type { Sql, SqlValue } from '@/platform/database.types'
import { fingerprint } from '@/store/legacy-recovery-receipts'

export interface ImageReceipt {
  sha256: string
  size: number
}

/** What is known of the content of images, by their addresses. */
export class ImageReceipts {
  private readonly receipts = new Map<SqlValue | undefined, ImageReceipt | null>()

  find(uri: SqlValue | undefined) {
    return this.receipts.get(uri) ?? null
  }

  async load(tx: Sql, uris: readonly (SqlValue | undefined)[]) {
    const unknown = [...new Set(uris)].filter((uri) => uri && !this.receipts.has(uri))
    if (unknown.length === 0) return
    const hashes = await Promise.all(unknown.map(fingerprint))
    const rows = await tx.all<ImageReceipt & { hash: string }>(
      `SELECT uri_hash AS hash, sha256, size_bytes AS size FROM legacy_recovery_images
        WHERE uri_hash IN (SELECT value FROM json_each(?))`,
      [JSON.stringify(hashes)],
    )
    const byHash = new Map(rows.map((row) => [row.hash, row]))
    for (const [index, uri] of unknown.entries()) {
      this.receipts.set(uri, byHash.get(hashes[index]!) ?? null)
    }
  }
}

/** Of a copy it also tells where the image lay before, so that both files go when the person deletes it. */
export async function saveImageReceipt(
  tx: Sql,
  uri: string,
  { sha256, size }: ImageReceipt,
  copiedFrom: string | null = null,
) {
  await tx.run(
    `INSERT INTO legacy_recovery_images (uri_hash, sha256, size_bytes, copied_from)
      VALUES (?, ?, ?, ?)
      ON CONFLICT DO UPDATE SET sha256 = excluded.sha256, size_bytes = excluded.size_bytes,
        decoded_version = 0, copied_from = coalesce(excluded.copied_from, copied_from)`,
    [await fingerprint(uri), sha256, size, copiedFrom],
  )
}

import type { Sql } from '@/platform/database.types'
import { type ImageReceipts, saveImageReceipt } from '@/recovery/image-receipts'
import type { RecoveredImage } from '@/recovery/image-recovery.types'
import type { LegacyRow, RecoveryTable } from '@/recovery/legacy-row'
import { IMAGE_COLUMNS } from '@/recovery/recovered-tables'
import { quote } from '@/store/schema/table-names'

/** Images of these belong to their row alone, and are nothing without it. */
const COPIED: ReadonlySet<string> = new Set(['manual_timeline_attachments', 'photos'])
const NEEDS_IMAGE: ReadonlySet<string> = new Set([
  'local_image_archives',
  'local_upload_assets',
  'manual_timeline_attachments',
])

/** What was found in each image column, or the code that says why nothing was. */
export type ImageFindings = ReadonlyMap<string, RecoveredImage | string>

const LOAD_FAILED = 'LEGACY_IMAGE_LOAD_FAILED'
const MISSING = 'LEGACY_IMAGE_MISSING'

/** A photo whose file is gone was deleted, as far as anyone can tell. */
export const isWithoutPicture = (table: string, findings: ImageFindings) =>
  COPIED.has(table) && findings.get(IMAGE_COLUMNS[table]![0]!) === MISSING

/**
 * Looks where the images of a row lie by now. Only those of rows that come into the record are copied: a long
 * record has gigabytes of them, and the person waits.
 */
export async function recoverImages(
  table: RecoveryTable,
  row: LegacyRow,
  receipts: ImageReceipts,
): Promise<ImageFindings> {
  const findings = new Map<string, RecoveredImage | string>()
  const base = row.live ?? row.row
  const failures = listFailures(row)
  for (const column of IMAGE_COLUMNS[table.name] ?? []) {
    const uri = base[column]
    if (!uri) {
      if (NEEDS_IMAGE.has(table.name)) findings.set(column, MISSING)
      continue
    }
    const receipt = receipts.find(uri)
    const ownKey = `${table.name}:${base.id}:${column}`
    const recover = (from: string, sha256: string | null, copyKey: string | null) =>
      table.recoverImage(from, table.userId, sha256, receipt?.size ?? null, 0, {
        allowCopy: true,
        copyKey,
      })
    try {
      if (failures.includes(column)) throw new Error(LOAD_FAILED)
      const noted = table.name === 'local_materials' ? row.row.image_sha256 : null
      const sha256 = receipt?.sha256 ?? (noted ? String(noted) : null)
      const isCopied = COPIED.has(table.name) && !row.live && !table.source.setAside
      findings.set(column, await recover(String(uri), sha256, isCopied ? ownKey : null))
    } catch (error) {
      // The older file may know another place where the same image lies.
      const olderUri = row.older[column]
      const isElsewhere = olderUri && olderUri !== uri
      const isSame = receipt && receipts.find(olderUri)?.sha256 === receipt.sha256
      const copyKey = COPIED.has(table.name) ? ownKey : `${ownKey}:repair`
      const repaired =
        isElsewhere && isSame
          ? await recover(String(olderUri), receipt.sha256, copyKey).catch(() => null)
          : null
      findings.set(column, repaired ?? codeOf(error))
    }
  }
  return findings
}

const codeOf = (error: unknown) =>
  /^LEGACY_IMAGE_[A-Z_]+$/.exec(error instanceof Error ? error.message : '')?.[0] ??
  'LEGACY_IMAGE_IO_FAILED'

/** Leads a row of the record to its images. An address that stays the same isn't written: sync would send it. */
export async function linkImages(
  tx: Sql,
  { name, live: { keyColumns } }: RecoveryTable,
  { live, row, older }: LegacyRow,
  findings: ImageFindings,
) {
  const base = live ?? row
  for (const [column, image] of findings) {
    if (typeof image === 'string') continue
    const before = String(base[column])
    if (image.sha256) {
      const receipt = { sha256: image.sha256, size: image.size }
      await saveImageReceipt(tx, before, receipt)
      await saveImageReceipt(tx, image.uri, receipt, String(older[column]))
    }
    if (image.uri === before) continue
    if (live) {
      await tx.run(
        `UPDATE ${quote(name)} SET ${quote(column)} = ?
          WHERE ${keyColumns.map((key) => `${quote(key)} IS ?`).join(' AND ')}`,
        [image.uri, ...keyColumns.map((key) => live[key]!)],
      )
    } else row[column] = image.uri
  }
}

const listFailures = ({ prior }: LegacyRow): string[] => JSON.parse(prior?.imageFailures ?? '[]')

/** The code of a row that still lacks an image. */
export function noteFailures(row: LegacyRow, findings: ImageFindings) {
  const code = [...findings.values()].findLast((finding) => typeof finding === 'string') ?? null
  const before = listFailures(row)
  if (before.length === 0) return code
  const failures = before.filter((column) => typeof findings.get(column) === 'string')
  const resumeCode = code === LOAD_FAILED ? (row.prior?.imageResumeCode ?? null) : code
  row.imageNotes = { failures, resumeCode: failures.length > 0 ? resumeCode : null }
  return failures.length > 0 ? LOAD_FAILED : code
}

import type { Sql } from '@/platform/database.types'
import { type AccountSession, assertAccountSession } from '@/store/account-session'
import { nowISO } from '@/store/ids-and-times'
import { normalizeLegacyImageUri } from '@/store/image-uris'
import { countUnresolved, RECEIPTS_OF_ROW, rowKeyOf } from '@/store/legacy-recovery-receipts'
import {
  isLegacyRecoveryUnderWay,
  type LegacyRecoveryStatus,
  retryFailedImages,
  setLegacyRecoveryStatus,
} from '@/store/legacy-recovery-status'
import { getDb } from '@/store/local-db'
import { changeRecord } from '@/store/record-change'
import { parseStoredList } from '@/store/stored-json'

/** The columns that name an image that screens show; the first is meant where none is told. */
export const SHOWN_IMAGE_FIELDS = {
  lab_reports: ['image_uri'],
  medical_records: ['image_uri'],
  medical_documents: ['image_uri'],
  local_image_archives: ['image_uri'],
  manual_timeline_attachments: ['image_uri'],
  photos: ['uri', 'thumb_uri'],
}

/** Where the record names an image. */
export interface ImagePlace {
  table: keyof typeof SHOWN_IMAGE_FIELDS
  /** Of the row; a lab report may go by its id at the service. */
  id: string
  field?: string
}

export interface ImageReadContext extends AccountSession, ImagePlace {
  /** What was shown. */
  uri: string
}

interface Receipt {
  receipt: number
  source: string
  disposition: string
  code: string | null
  failures: string
  resumeCode: string | null
}

const LOAD_FAILED = 'LEGACY_IMAGE_LOAD_FAILED'

/**
 * Notes in the receipts of a recovered row whether its image could be shown, so that the next start looks in the
 * older files for one that couldn't.
 */
export async function reportLegacyImageReadResult(context: ImageReadContext, hasLoaded: boolean) {
  const { userId } = context
  if (!userId) return
  try {
    await noteResult(context, userId, hasLoaded)
  } catch (error) {
    assertAccountSession(context)
    const errorCode = 'LEGACY_IMAGE_JOURNAL_FAILED'
    setStatus(userId, { phase: 'incomplete', unresolved: 1, lasting: 1, errorCode })
    throw error
  }
}

async function noteResult(context: ImageReadContext, userId: string, hasLoaded: boolean) {
  assertAccountSession(context)
  const db = await getDb()
  assertAccountSession(context)
  // Nearly every image is shown like the last time, and waits for no turn.
  if (!(await findOutdatedReceipts(db, context, hasLoaded)).length) return

  const hasChanged = await changeRecord(context, async (tx) => {
    const receipts = await findOutdatedReceipts(tx, context, hasLoaded)
    for (const receipt of receipts) await updateReceipt(tx, receipt, fieldOf(context), hasLoaded)
    for (const source of new Set(receipts.map((receipt) => receipt.source))) {
      await updateSource(tx, source, hasLoaded ? null : LOAD_FAILED)
    }
    return receipts.length > 0
  })
  if (!hasChanged) return

  const counts = await countUnresolved(db)
  assertAccountSession(context)
  setStatus(userId, {
    ...counts,
    phase: counts.unresolved ? 'incomplete' : 'complete',
    errorCode: counts.unresolved ? LOAD_FAILED : undefined,
  })
  retryFailedImages(userId)
}

/** While rows may still be missing, that is what the status tells, until the next start has looked for them. */
function setStatus(userId: string, status: LegacyRecoveryStatus) {
  if (!isLegacyRecoveryUnderWay(userId)) setLegacyRecoveryStatus(userId, status)
}

const fieldOf = ({ table, field = SHOWN_IMAGE_FIELDS[table][0]! }: ImagePlace) => field

/** The receipts that say otherwise of the image, as long as the row still shows it. */
async function findOutdatedReceipts(
  sql: Sql,
  context: ImageReadContext,
  hasLoaded: boolean,
): Promise<Receipt[]> {
  const { table, id, uri, userId } = context
  const field = fieldOf(context)
  if (!SHOWN_IMAGE_FIELDS[table].includes(field)) return []
  const row = await sql.first<{ id: string; uri: string | null }>(
    `SELECT id, ${field} AS uri FROM ${table}
      WHERE (id = ?1 ${table === 'lab_reports' ? 'OR server_id = ?1' : ''})
        AND EXISTS (SELECT 1 FROM sqlite_master WHERE name = 'legacy_recovery_rows')`,
    [id],
  )
  const shown = normalizeLegacyImageUri(uri, userId)
  if (!row || !shown || normalizeLegacyImageUri(row.uri, userId) !== shown) return []
  const receipts = await sql.all<Receipt>(
    `SELECT rowid AS receipt, source_id AS source, disposition, code, image_failures AS failures,
        image_resume_code AS resumeCode
      FROM legacy_recovery_rows WHERE ${RECEIPTS_OF_ROW} AND disposition <> 'deleted'`,
    [table, rowKeyOf(row.id)],
  )
  return receipts.filter(({ failures }) => parseStoredList(failures).includes(field) === hasLoaded)
}

/** While an image can't be shown, the receipt keeps the code that it had before. */
async function updateReceipt(
  tx: Sql,
  { receipt, disposition, code, failures, resumeCode }: Receipt,
  field: string,
  hasLoaded: boolean,
) {
  const earlierCode = disposition === 'unresolved' && code !== LOAD_FAILED ? code : resumeCode
  const others = parseStoredList(failures).filter((failed) => failed !== field)
  const failed = hasLoaded ? others : [...others, field]
  const newCode = failed.length ? LOAD_FAILED : earlierCode
  await tx.run(
    `UPDATE legacy_recovery_rows
      SET disposition = ?, code = ?, image_failures = ?, image_resume_code = ?
      WHERE rowid = ?`,
    [
      newCode ? 'unresolved' : 'user_version',
      newCode,
      JSON.stringify(failed),
      failed.length ? earlierCode : null,
      receipt,
    ],
  )
}

async function updateSource(tx: Sql, source: string, errorCode: string | null) {
  await tx.run(
    `UPDATE legacy_recovery_sources
      SET unresolved = rows.count, phase = iif(scanned AND rows.count = 0, 'complete', 'incomplete'),
        error_code = ?2, updated_at = ?3
      FROM (SELECT count(*) AS count FROM legacy_recovery_rows
          WHERE source_id = ?1 AND disposition = 'unresolved') AS rows
      WHERE source_id = ?1`,
    [source, errorCode, nowISO()],
  )
}

import type { Database } from '@/platform/database.types'
import type { RecoverImage } from '@/recovery/image-recovery.types'
import type { OlderFile } from '@/recovery/older-files'
import type { Row, TableShape } from '@/recovery/row-batches'
import type { UnsentChanges } from '@/recovery/set-aside-record'

/** An older file whose rows are read. */
export interface RecoverySource {
  id: string
  /** Otherwise only what belongs to rows of the account is taken. */
  owned: boolean
  db: Database
  /** Some of its tables can't be read. */
  isDamaged: boolean
  /** The record itself, until its file was damaged. Its images have a place of their own already. */
  setAside?: OlderFile['setAside']
  /** What sync had yet to send of it. */
  unsent?: UnsentChanges | null
  /** The record has all of these that the person has not deleted since. */
  settledTables?: ReadonlySet<string>
  /** The record went on after it: doses may have changed since, and medicines been stopped. */
  isOutdated: boolean
}

export interface RecoveryOptions {
  /** The account's record, as the opening handed it over: `getDb` would wait for the opening itself. */
  db: Database
  userId: string
  /** Fails once another account is selected. */
  assertCurrent: () => void
  recoverImage: RecoverImage
  /** Whether the person deleted the row and the backup has yet to be told. */
  deleted: (table: string, row: Row) => boolean
}

/** A table of one older file, and where its rows go. */
export interface RecoveryTable extends RecoveryOptions {
  name: string
  source: RecoverySource
  older: TableShape
  live: TableShape
}

export type Disposition = 'copied' | 'linked' | 'user_version' | 'deleted' | 'unresolved'

export interface Outcome {
  disposition: Disposition
  /** The row of the record that it ended in. */
  targetKey: string | null
  code: string | null
}

export interface Receipt extends Outcome {
  rowKey: string
  sourceHash: string
  version: number
  /** Columns whose images couldn't be shown. */
  imageFailures: string
  imageResumeCode: string | null
}

/** A row of an older file on its way into the record. It is settled once it has an outcome. */
export interface LegacyRow {
  key: string
  hash: string
  /** As it stands in the older file. */
  older: Row
  /** As it will be written. */
  row: Row
  /** What an earlier pass made of it. */
  prior?: Receipt
  /** The row of the record that is the same one; only the columns that are needed. */
  live?: Row
  isOwned: boolean
  outcome?: Outcome
  /** Set when images of it couldn't be shown before: which of them still can't. */
  imageNotes?: { failures: readonly string[]; resumeCode: string | null }
}

export const unsettled = (rows: readonly LegacyRow[]) => rows.filter(({ outcome }) => !outcome)

/** Those of them that the record lacks. */
export const withoutLive = (rows: readonly LegacyRow[]) =>
  unsettled(rows).filter(({ live }) => !live)

export function settle(
  row: LegacyRow,
  disposition: Disposition,
  targetKey: string | null = null,
  code: string | null = null,
) {
  row.outcome = { disposition, targetKey, code }
}

export const leaveUnresolved = (row: LegacyRow, code: string) =>
  settle(row, 'unresolved', null, code)

export function isJson(text: unknown) {
  try {
    JSON.parse(String(text))
    return true
  } catch {
    return false
  }
}

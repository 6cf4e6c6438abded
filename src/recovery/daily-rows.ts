import type { Sql } from '@/platform/database.types'
import { isJson, type LegacyRow, leaveUnresolved, settle } from '@/recovery/legacy-row'
import { rowKeyOf } from '@/store/legacy-recovery-receipts'
import { quote } from '@/store/schema/table-names'

/** What a day, or a signal of it, takes over from a version of it that was edited later. */
const DAILY_COLUMNS: Readonly<Record<string, readonly string[]>> = {
  daily_checkins: ['medications', 'symptoms', 'note', 'updated_at'],
  body_signal_entries: ['kind', 'value_json', 'note', 'updated_at'],
}
const JSON_COLUMNS: ReadonlySet<string> = new Set(['medications', 'symptoms', 'value_json'])

/** Of a day that is told twice, the version edited later wins whole. */
export async function mergeDailyRow(tx: Sql, table: string, row: LegacyRow) {
  const { older, live } = row
  const targetKey = rowKeyOf(live!.id)
  // False also for a time that can't be read.
  const isNewer = Date.parse(String(older.updated_at)) > Date.parse(String(live!.updated_at))
  if (!isNewer) return settle(row, 'user_version', targetKey, 'LEGACY_DAILY_CURRENT')
  const columns = DAILY_COLUMNS[table]!
  if (columns.some((column) => JSON_COLUMNS.has(column) && !isJson(older[column]))) {
    return leaveUnresolved(row, 'LEGACY_INVALID_JSON')
  }
  await tx.run(
    `UPDATE ${quote(table)} SET ${columns.map((column) => `${column} = ?`).join(', ')} WHERE id = ?`,
    [...columns.map((column) => older[column]!), live!.id!],
  )
  settle(row, 'user_version', targetKey, 'LEGACY_DAILY_SOURCE_NEWER')
}

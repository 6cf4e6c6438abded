import { PRESET_BODY_SIGNAL_BY_ID } from '@/body-signals/preset-signals'
import type { Sql } from '@/platform/database.types'
import { type DailyTable, legacyDailyCopyNotes } from '@/recovery/daily-copy-notes'
import type { LegacyRow, RecoveryTable } from '@/recovery/legacy-row'
import { saveReceipts } from '@/recovery/receipts'
import { findRowsBy, type Row } from '@/recovery/row-batches'
import { fingerprint, rowKeyOf } from '@/store/legacy-recovery-receipts'
import { hasTable } from '@/store/schema/table-names'

/** The code of days that an earlier version of the recovery put on the timeline as a card with their text. */
export const COPIED_AS_CARD = 'LEGACY_INDEPENDENT_DAILY_COPY'

/** Removes the card again, now that the day itself comes back, unless the person has made something of it. */
export async function retireIndependentDailyCopy(tx: Sql, table: RecoveryTable, row: LegacyRow) {
  const id = `legacy-entry-${await fingerprint([table.name, row.key])}`
  const [card] = await findRowsBy(tx, 'manual_timeline_records', ['id'], [[id]])
  if (!card || !(await isUntouched(tx, card, await makeCard(table, row.older)))) return false
  await tx.run('DELETE FROM manual_timeline_records WHERE id = ?', [id])
  const code = 'LEGACY_GENERATED_CARD_RETIRED'
  const outcome = { disposition: 'deleted', targetKey: null, code } as const
  const retired = { key: rowKeyOf(id), hash: await fingerprint(card), outcome }
  await saveReceipts(tx, { name: 'manual_timeline_records', source: table.source }, [retired])
  return true
}

async function isUntouched(tx: Sql, card: Row, made: Row) {
  const additions = await tx.first(
    `SELECT 1 FROM manual_timeline_attachments WHERE record_id = ?1
      UNION ALL SELECT 1 FROM manual_timeline_medications WHERE record_id = ?1`,
    [card.id!],
  )
  return !additions && Object.entries(made).every(([name, value]) => (card[name] || null) === value)
}

/** The card as it was made. */
async function makeCard({ name, source }: RecoveryTable, day: Row): Promise<Row> {
  const notes = legacyDailyCopyNotes(name as DailyTable, day)
  return {
    record_type: 'symptom_record',
    record_date: day.date!,
    title: '日常记录',
    notes: name === 'body_signal_entries' ? await nameSignal(source.db, day, notes) : notes,
    created_at: day.created_at || null,
    updated_at: day.updated_at || null,
    hospital_name: null,
    department_name: null,
    doctor_name: null,
    examination_notes: null,
  }
}

async function nameSignal(older: Sql, { signal_id: id }: Row, notes: string) {
  const [custom] = (await hasTable(older, 'custom_body_signals'))
    ? await findRowsBy(older, 'custom_body_signals', ['id'], [[id!]], ['name', 'options'])
    : []
  const name = custom?.name ?? PRESET_BODY_SIGNAL_BY_ID.get(String(id))?.name ?? id
  return [name, notes, ...(custom?.options ? [custom.options] : [])].join('\n')
}

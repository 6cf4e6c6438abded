import type { Sql, SqlValue } from '@/platform/database.types'
import { type LegacyRow, type RecoveryTable, settle, withoutLive } from '@/recovery/legacy-row'
import { findRowsBy } from '@/recovery/row-batches'
import { NOT_FROM_THIS_FILE } from '@/recovery/write-rows'
import { parseReportReviewSnapshot } from '@/results/review-snapshot'

/**
 * A line of a report has one result: on a built-in indicator or, once the person has moved it, on their own. One that
 * they took off the saved report has none.
 */
export async function settleOutdatedResults(
  tx: Sql,
  table: RecoveryTable,
  rows: readonly LegacyRow[],
) {
  const { name } = table
  if (name !== 'observations' && name !== 'user_lab_concept_observations') return
  const waiting = withoutLive(rows)
  if (waiting.length === 0) return
  const lines = waiting.map(({ row }) => {
    const line = row.source_report_item_id ?? row.report_item_id
    return line ? [row.source_report_id!, line] : null
  })
  const [other, column] =
    name === 'observations'
      ? ['user_lab_concept_observations', 'report_item_id']
      : ['observations', 'source_report_item_id']
  const moved = await findRowsBy(tx, other, ['source_report_id', column], lines, ['id'])
  const saved = await readSavedLines(tx, table, lines)
  for (const [index, row] of waiting.entries()) {
    const line = lines[index]
    const isRemoved = line && saved.get(line[0]!)?.every(({ id }) => id !== line[1])
    if (moved[index] || isRemoved) settle(row, 'deleted')
  }
}

/** The lines of saved reports by the ids of these, but for reports that came from this very file. */
async function readSavedLines(
  tx: Sql,
  { source }: RecoveryTable,
  lines: readonly (readonly SqlValue[] | null)[],
) {
  const reports = await tx.all<{ id: SqlValue; snapshot: string }>(
    `SELECT server_id AS id, review_snapshot_json AS snapshot FROM lab_reports
      WHERE server_id IN (SELECT value FROM json_each(?)) AND ${NOT_FROM_THIS_FILE}`,
    [JSON.stringify(lines.map((line) => line?.[0])), source.id, 'lab_reports'],
  )
  return new Map(
    reports.flatMap(({ id, snapshot }) => {
      const items = parseReportReviewSnapshot(snapshot)?.items
      return items?.length ? [[id, items]] : []
    }),
  )
}

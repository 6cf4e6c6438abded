import type { Sql, SqlValue } from '@/platform/database.types'
import type { ImageReceipts } from '@/recovery/image-receipts'
import type { LegacyRow, RecoveryTable } from '@/recovery/legacy-row'
import { BUSINESS_KEYS } from '@/recovery/recovered-tables'
import { findRowsBy, type Row } from '@/recovery/row-batches'

/** The rows of the record that stand for older ones although their ids differ. */
export async function findLegacyBusinessLinks(
  tx: Sql,
  { name, live }: RecoveryTable,
  rows: readonly LegacyRow[],
): Promise<(Row | undefined)[]> {
  const links: (Row | undefined)[] = rows.map(() => undefined)
  for (const columns of BUSINESS_KEYS[name] ?? []) {
    const values = rows.map(({ row }, index) =>
      links[index] || !columns.every((column) => isPresent(column, row[column]))
        ? null
        : columns.map((column) => row[column]!),
    )
    const found = await findRowsBy(tx, name, columns, values, live.keyColumns)
    for (const [index, link] of found.entries()) links[index] ??= link
  }
  return name === 'user_lab_concept_observations' ? findPrivateResults(tx, rows) : links
}

/** An empty context is one, too. */
const isPresent = (column: string, value: SqlValue | undefined) =>
  value != null && (column === 'context_key' || String(value).trim() !== '')

/** A line of a report has one result. Reports are compared by what the service calls them. */
async function findPrivateResults(tx: Sql, rows: readonly LegacyRow[]) {
  const lines = rows.map(({ row }) => [row.report_item_id!])
  const wanted = ['id', 'source_report_id']
  const results = await findRowsBy(
    tx,
    'user_lab_concept_observations',
    ['report_item_id'],
    lines,
    wanted,
  )
  const reportIds = results.map((result) => (result ? [result.source_report_id!] : null))
  const reports = await findRowsBy(tx, 'lab_reports', ['id'], reportIds, ['server_id'])
  return results.map((result, index) => {
    const reportId = rows[index]!.row.source_report_id
    const isSame =
      result && [result.source_report_id, reports[index]?.server_id].includes(reportId!)
    return isSame ? result : undefined
  })
}

const PAPERS: ReadonlySet<string> = new Set([
  'medical_records',
  'medical_documents',
  'local_image_archives',
])

/** A paper of the record that holds the very same image is the same one, when there is no other. */
export async function findPapersOfImages(
  tx: Sql,
  { name }: RecoveryTable,
  rows: readonly LegacyRow[],
  images: ImageReceipts,
) {
  if (!PAPERS.has(name)) return
  const known = rows.filter(({ live, row }) => !live && images.find(row.image_uri))
  if (known.length === 0) return
  const papers = await tx.all<Row>(`SELECT id, image_uri FROM ${name} WHERE image_uri <> ''`)
  const uris = papers.map(({ image_uri: uri }) => uri)
  await images.load(tx, uris)
  for (const row of known) {
    const { sha256 } = images.find(row.row.image_uri)!
    const same = papers.filter(({ image_uri: uri }) => images.find(uri)?.sha256 === sha256)
    if (same.length === 1) row.live = same[0]
  }
}

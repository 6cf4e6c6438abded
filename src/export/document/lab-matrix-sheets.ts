import {
  exportPointRawDetail,
  exportPointReference,
  exportPointUnit,
  exportPointValue,
  joinTexts,
  sourceLabel,
} from '@/export/document/report-texts'
import {
  type ExportTrendDateBucket,
  type ExportTrendGroup,
  exportTrendGroupDateBuckets,
} from '@/export/trend-read-model'
import type { TrendPoint } from '@/trends/trend-records'

export interface MatrixRow {
  group: ExportTrendGroup
  /** Newest first. */
  buckets: readonly ExportTrendDateBucket[]
}

/** Up to six dates of a row, as one sheet shows them. */
export interface MatrixRowSegment extends MatrixRow {
  /** How many newer dates of the row stand on earlier sheets. */
  offset: number
}

export const DATE_COLUMNS = 6
/** What a landscape page holds, by the estimates below: nothing measures the pages before they are printed. */
const SHEET_CAPACITY = 470

export function matrixRows(groups: readonly ExportTrendGroup[]): MatrixRow[] {
  return groups.map((group) => ({ group, buckets: exportTrendGroupDateBuckets(group) }))
}

/** All rows with their newest dates, then all with the next ones. */
export function matrixRowSegments(rows: readonly MatrixRow[]): MatrixRowSegment[] {
  const most = Math.max(0, ...rows.map(({ buckets }) => buckets.length))
  const segments: MatrixRowSegment[] = []
  for (let offset = 0; offset < most; offset += DATE_COLUMNS) {
    for (const { group, buckets } of rows) {
      const shown = buckets.slice(offset, offset + DATE_COLUMNS)
      if (shown.length > 0) segments.push({ group, buckets: shown, offset })
    }
  }
  return segments
}

/** A sheet never mixes newer and older dates, and a row is never torn. */
export function matrixSegmentPages(segments: readonly MatrixRowSegment[]): MatrixRowSegment[][] {
  const sheets: MatrixRowSegment[][] = []
  let height = 0
  for (const segment of segments) {
    const needed = matrixSegmentHeight(segment)
    const sheet = sheets.at(-1)
    if (sheet?.[0]?.offset === segment.offset && height + needed <= SHEET_CAPACITY) {
      sheet.push(segment)
      height += needed
    } else {
      sheets.push([segment])
      height = needed
    }
  }
  return sheets
}

export function matrixSegmentHeight({ group, buckets }: MatrixRowSegment) {
  return Math.max(
    58,
    26 + 13 * estimatedLines(group.displayName, 18),
    ...buckets.map(({ points }) =>
      points.reduce((sum, point) => sum + matrixPointHeight(point), 22),
    ),
  )
}

export function matrixPointHeight(point: TrendPoint) {
  const reference = exportPointReference(point)
  const detail = joinTexts(
    [
      exportPointUnit(point),
      reference && `参考 ${reference}`,
      sourceLabel(point),
      exportPointRawDetail(point),
      point.rawName,
    ],
    ' · ',
  )
  return (
    22 + 12 * estimatedLines(exportPointValue(point), 18) + 9 * estimatedLines(detail || '—', 28)
  )
}

export function estimatedLines(text: string, unitsPerLine: number) {
  const lines = text.split(/\r?\n/)
  return Math.max(
    ...lines.map((line) => Math.ceil(Math.max(1, visualTextUnits(line)) / unitsPerLine)),
  )
}

/** A Chinese character is 1 wide. */
export function visualTextUnits(text: string) {
  return Array.from(text).reduce((sum, sign) => sum + (sign.codePointAt(0)! < 128 ? 0.55 : 1), 0)
}

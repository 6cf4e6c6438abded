import {
  exportPointRawDetail,
  exportLabReference,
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
  /** Higher than a page, so that it may go on on the next one. */
  isHigh: boolean
}

const MOST_DATES = 6
/** What a landscape page holds, by the estimates below: nothing measures the pages before they are printed. */
const SHEET_CAPACITY = 540

/** How a sheet uses the width of its page. */
export interface SheetColumns {
  /** For each indicator, as many as the row with the most dates needs. */
  dates: number
  /** How many indicators stand side by side. */
  indicators: number
}

export interface MatrixSheet extends SheetColumns {
  segments: readonly MatrixRowSegment[]
}

export function matrixRows(groups: readonly ExportTrendGroup[]): MatrixRow[] {
  return groups.map((group) => ({ group, buckets: exportTrendGroupDateBuckets(group) }))
}

/** All rows with their newest dates, then all with the next ones. */
export function matrixRowSegments(rows: readonly MatrixRow[]): MatrixRowSegment[] {
  const most = Math.max(0, ...rows.map(({ buckets }) => buckets.length))
  const segments: MatrixRowSegment[] = []
  for (let offset = 0; offset < most; offset += MOST_DATES) {
    for (const { group, buckets } of rows) {
      const shown = buckets.slice(offset, offset + MOST_DATES)
      if (shown.length === 0) continue
      const row = { group, buckets: shown }
      segments.push({ ...row, offset, isHigh: matrixSegmentHeight(row) > SHEET_CAPACITY })
    }
  }
  return segments
}

/** What fits beside each other, by the number of dates. */
const INDICATORS_BY_DATES = [1, 3, 2]

/** A sheet never mixes newer and older dates, and a row is never torn. */
export function matrixSegmentPages(segments: readonly MatrixRowSegment[]): MatrixSheet[] {
  const sheets: MatrixSheet[] = []
  for (let start = 0; start < segments.length; start += sheets.at(-1)!.segments.length)
    sheets.push(fillSheet(segments, start))
  return sheets
}

/** With the columns that take in the most. What is higher than a page has all its width. */
function fillSheet(segments: readonly MatrixRowSegment[], start: number): MatrixSheet {
  const first = segments[start]!
  if (first.isHigh) return { dates: first.buckets.length, indicators: 1, segments: [first] }
  let fullest: MatrixSheet | undefined
  for (let dates = first.buckets.length; dates <= MOST_DATES; dates += 1) {
    const columns = { dates, indicators: INDICATORS_BY_DATES[dates] ?? 1 }
    const taken = takeFitting(segments, start, columns)
    if (taken.length > (fullest?.segments.length ?? 0)) fullest = { ...columns, segments: taken }
  }
  return fullest!
}

function takeFitting(
  segments: readonly MatrixRowSegment[],
  start: number,
  columns: SheetColumns,
): MatrixRowSegment[] {
  const { offset } = segments[start]!
  const taken: MatrixRowSegment[] = []
  let height = 0
  for (;;) {
    const next = start + taken.length
    const beside = segments.slice(next, next + columns.indicators)
    const other = beside.findIndex(
      (segment) =>
        segment.isHigh || segment.offset !== offset || segment.buckets.length > columns.dates,
    )
    const row = other < 0 ? beside : beside.slice(0, other)
    height += Math.max(0, ...row.map((segment) => matrixSegmentHeight(segment, columns)))
    if (row.length === 0 || (taken.length > 0 && height > SHEET_CAPACITY)) return taken
    taken.push(...row)
    if (row.length < columns.indicators) return taken
  }
}

const NARROWEST: SheetColumns = { dates: MOST_DATES, indicators: 1 }

export function matrixSegmentHeight(
  { group, buckets }: MatrixRow,
  { dates, indicators } = NARROWEST,
) {
  /** How much wider a column is than the narrowest. */
  const width = (MOST_DATES + 1) / (dates + 1) / indicators
  return Math.max(
    58,
    26 + 13 * estimatedLines(group.displayName, 18),
    ...buckets.map(({ points }) =>
      points.reduce((sum, point) => sum + matrixPointHeight(point, width), 22),
    ),
  )
}

interface PointWidths {
  value: number
  detail: number
}

/** Several layouts ask for them. */
const widthsOfPoints = new WeakMap<TrendPoint, PointWidths>()

export function matrixPointHeight(point: TrendPoint, width = 1) {
  const widths = widthsOfPoints.get(point) ?? measurePoint(point)
  widthsOfPoints.set(point, widths)
  const valueLines = Math.ceil(widths.value / (18 * width))
  return 22 + 12 * valueLines + 9 * Math.ceil(widths.detail / (28 * width))
}

function measurePoint(point: TrendPoint): PointWidths {
  const reference = exportLabReference(point)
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
  return { value: widestLine(exportPointValue(point)), detail: widestLine(detail) }
}

export const estimatedLines = (text: string, unitsPerLine: number) =>
  Math.ceil(widestLine(text) / unitsPerLine)

const widestLine = (text: string) => Math.max(1, ...text.split(/\r?\n/).map(visualTextUnits))

/** A Chinese character is 1 wide. */
export function visualTextUnits(text: string) {
  let units = 0
  for (let index = 0; index < text.length; index += 1) {
    const code = text.charCodeAt(index)
    const isSecondHalf = code >= 0xdc00 && code < 0xe000
    if (!isSecondHalf) units += code < 128 ? 0.55 : 1
  }
  return units
}

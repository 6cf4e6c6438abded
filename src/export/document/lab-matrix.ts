/*
 * Turns organised trend groups into HTML for the results table, in two shapes. For landscape,
 * groups become rows, rows become segments, and segments are packed into sheets, each drawn as one
 * table; the portrait shape takes the same rows and draws a card for each result. Both share the
 * value line and the counting, so colours and totals agree. The builders return markup, so text
 * from records has to be escaped before it is put in.
 */
import {
  type MatrixRow,
  matrixRows,
  type MatrixRowSegment,
  matrixRowSegments,
  matrixSegmentPages,
  type MatrixSheet,
  type SheetColumns,
} from '@/export/document/lab-matrix-sheets'
import {
  classOfBlock,
  esc,
  exportLabReference,
  exportPointRawDetail,
  exportPointStatus,
  exportPointUnit,
  exportPointValue,
  fmtDate,
  isMuchText,
  REPORT_FONTS,
  sourceLabel,
} from '@/export/document/report-texts'
import type { ExportPayload } from '@/export/export-payload'
import { joinWithSeams, SEAM } from '@/export/pdf/page-seams'
import type { ExportTrendDateBucket, ExportTrendGroup } from '@/export/trend-read-model'
import type { TrendPoint } from '@/trends/trend-records'
import { C } from '@/ui/colours'

export const MATRIX_TITLE = '检验结果总表'

/**
 * The keys are the statuses that exportPointStatus returns; a new status needs a colour here, or
 * the value would be styled with undefined.
 */
const STATUS_COLORS = { high: C.coralText, low: C.skyText, abnormal: C.amberText, neutral: C.ink }

type MatrixPayload = Pick<ExportPayload, 'includeLabMatrix' | 'organizedLabGroups'>

/** All organised results on landscape pages; null where the report goes without. */
export function buildLabMatrixDocument(
  { includeLabMatrix, organizedLabGroups = [] }: MatrixPayload,
  ordinal: string,
): string | null {
  // An empty list counts as going without too, so no page with a bare heading is made.
  if (!includeLabMatrix || organizedLabGroups.length === 0) return null
  return `<!doctype html><html lang="zh"><head><meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1"><title>${MATRIX_TITLE}</title>
<style>@page { margin: 28px 28px 44px } body { margin: 0 } ${MATRIX_STYLE}</style></head><body>${buildMatrixSheets(organizedLabGroups, ordinal)}</body></html>`
}

/** Each is a landscape page. */
export function buildMatrixSheets(groups: readonly ExportTrendGroup[], ordinal: string): string {
  // Counted before the rows are cut into segments: a trend that goes on over two sheets is still
  // one item, and each sheet shows the same total for the whole matrix.
  const rows = matrixRows(groups)
  const total = `${rows.length} 项 · ${countResults(rows)} 条结果`
  // Only sheets after the first are marked as continued. Seams stand between sheets and not before
  // the first, so a caller that needs a break ahead of the matrix must see to it.
  return matrixSegmentPages(matrixRowSegments(rows))
    .map((sheet, index) =>
      buildSheet(sheet, `${ordinal}、${MATRIX_TITLE}${index > 0 ? '（续）' : ''}`, total),
    )
    .join(SEAM)
}

const countResults = (rows: readonly MatrixRow[]) =>
  rows.reduce((sum, { buckets }) => sum + countPoints(buckets), 0)

/**
 * Counts results and not dates: a bucket with two results from the same day adds two.
 */
const countPoints = (buckets: readonly ExportTrendDateBucket[]) =>
  buckets.reduce((sum, { points }) => sum + points.length, 0)

function buildSheet(sheet: MatrixSheet, heading: string, total: string) {
  const { segments, dates, indicators } = sheet
  // One name column and then the date columns, a block that is repeated for each trend standing
  // side by side. With 1 date and 3 indicators the table has 3 × (1 + 1) = 6 columns. The heads
  // name no dates, because each trend has its own and its cells carry them.
  const heads = `<th class="indicator">整理后指标</th>${Array.from({ length: dates }, (_, column) => `<th>${column === 0 ? '最近' : '较早'}</th>`).join('')}`
  // Deals the segments out from left to right. 13 segments at 2 abreast give 7 rows, the last with
  // a single segment.
  const rows = Array.from({ length: Math.ceil(segments.length / indicators) }, (_, row) =>
    segments.slice(row * indicators, (row + 1) * indicators),
  )
  return `<section class="matrix-sheet"><header><div><h2>${heading}</h2>
<p>同一整理后指标只占一行，数值、定性和其他结果按日期由近到远排列；同日多条结果放在同一格。</p></div>
<span>${total}</span></header>
<div class="matrix-frame"><table><thead><tr>${heads.repeat(indicators)}</tr></thead><tbody>${rows
    .map((row) => buildRow(row, sheet))
    .join('')}</tbody></table></div>
<p class="matrix-note">结果颜色仅依据该条记录自己的参考区间或原始标记；边界值保留原文，不作为精确数值。</p></section>`
}

function buildRow(segments: readonly MatrixRowSegment[], { dates, indicators }: SheetColumns) {
  // One high segment marks the whole row, since the cells of a row share its height. The style
  // lets only such rows break across pages; the others are kept whole.
  const isLarge = segments.some(({ isHigh }) => isHigh)
  // Fills up a last row that has too few segments, so that it has as many cells as the head. With
  // 2 abreast, 2 dates and one segment left, that is (2 - 1) × (2 + 1) = 3 cells.
  const missing = '<td class="none"></td>'.repeat((indicators - segments.length) * (dates + 1))
  return `<tr${isLarge ? ' class="large"' : ''}>${segments.map((segment) => buildSegment(segment, dates)).join('')}${missing}</tr>`
}

function buildSegment({ group, buckets, offset }: MatrixRowSegment, dates: number) {
  // Runs over the columns of the sheet and not over the buckets: a trend with fewer dates gets a
  // dash in the rest, and the segments beside it stay under their heads.
  const cells = Array.from({ length: dates }, (_, column) => {
    const bucket = buckets[column]
    if (!bucket) return '<td class="empty">—</td>'
    const points = bucket.points.map((point) => buildPoint(point, group.displayName))
    return `<td><div class="date">${fmtDate(bucket.date)}</div>${points.join('')}</td>`
  })
  // An offset above zero means that newer dates of this trend were already shown, so the name is
  // marked as continued.
  return `<th class="indicator" scope="row">${esc(group.displayName)}${
    offset > 0 ? '<small>较早记录（续）</small>' : ''
  }</th>${cells.join('')}`
}

function buildPoint(point: TrendPoint, groupName: string) {
  const unit = exportPointUnit(point)
  const reference = exportLabReference(point)
  // For a report this reads like "参考 90 - 180 · 云汀市中心医院"; other kinds of source put the place
  // first.
  const about = [reference ? `参考 ${reference}` : '参考未记录', sourceLabel(point)]
  // The range of a typed-in value must not pass for that of the hospital.
  if (point.sourceKind !== 'report') about.reverse()
  // The raw name is told only where it differs from the name of the group, which the row already
  // shows.
  const rawName = point.rawName.trim()
  // Each text is escaped here, since the lines go into the markup as they are. Empty ones are
  // filtered out below and leave no blank line.
  const lines = [
    esc(about.join(' · ')),
    rawName && rawName !== groupName ? `原名 ${esc(rawName)}` : '',
    esc(exportPointRawDetail(point)),
  ]
  return `<div class="${classOfBlock('point', isMuchText(point.resultRaw))}">${buildValue(point, unit)}${lines
    .filter(Boolean)
    .map((line) => `<div class="line">${line}</div>`)
    .join('')}</div>`
}

/**
 * Shared by the table cells and the portrait cards. An empty unit yields an empty text, so neither
 * the space nor the span is written.
 */
function buildValue(point: TrendPoint, unit: string) {
  const color = STATUS_COLORS[exportPointStatus(point)]
  return `<div class="value" style="color:${color}">${esc(exportPointValue(point))}${
    unit && ` <span class="unit">${esc(unit)}</span>`
  }</div>`
}

/** Makes a page of its own in the portrait report, which the landscape pages replace. */
export function buildMatrixPlaceholder(ordinal: string) {
  // The leading seam parts this page from the section before it. buildPortraitExportHtml cuts it
  // off again if the matrix is the first section.
  return `${SEAM}<section class="matrix-placeholder-page"><h2 class="sec-title">${ordinal}、${MATRIX_TITLE}</h2>
<p>正在整理横向检验结果页面。</p></section>`
}

/** The same results as cards, for when the landscape pages could not be joined in. */
export function buildPortraitMatrixSection(
  { organizedLabGroups = [] }: MatrixPayload,
  ordinal: string,
): string {
  // Uses the rows without cutting them into segments: cards have no columns to fit, so all dates
  // of a trend stay under one name.
  const groups = matrixRows(organizedLabGroups).map(
    ({ group, buckets }) => `<div class="matrix-portrait-group">
<div class="matrix-portrait-name"><strong>${esc(group.displayName)}</strong><span>${countPoints(buckets)} 条结果</span></div>
${buckets.flatMap(({ date, points }) => points.map((point) => buildCard(point, date))).join('')}</div>`,
  )
  // Unlike the placeholder this has no seam in front, so the cards may start on the page where the
  // section before them ends.
  return `<section class="matrix-portrait-section"><h2 class="sec-title">${ordinal}、${MATRIX_TITLE}</h2>
<p class="section-note">横向页面不可用，已改用完整竖版排列。同一整理后指标下的数值、定性和其他结果仍按日期排列，并保留各自的单位、参考范围、来源和原始记录。</p>
${joinWithSeams(groups)}</section>`
}

/**
 * The date comes from the bucket, so all cards of one bucket show the same day.
 */
function buildCard(point: TrendPoint, date: string) {
  const fields = [
    ['当次参考', exportLabReference(point)],
    ['来源', sourceLabel(point)],
    ['原始名称', point.rawName.trim()],
    ['原始记录', exportPointRawDetail(point)],
  ] as const
  // A field without text keeps its label and shows a dash, so a reader can tell that nothing was
  // recorded.
  return `<div class="${classOfBlock('matrix-portrait-card', isMuchText(point.resultRaw))}"><div class="matrix-portrait-head"><span>${fmtDate(date)}</span>${buildValue(point, exportPointUnit(point))}</div>
<dl>${fields.map(([label, text]) => `<div><dt>${label}</dt><dd>${esc(text) || '—'}</dd></div>`).join('')}</dl></div>`
}

/** For the sheets alone: a document may hold them beside other pages. */
export const MATRIX_STYLE = `
.matrix-sheet { break-after: page; font: 10px/1.4 ${REPORT_FONTS}; color: ${C.ink}; background: ${C.paper} }
.matrix-sheet, .matrix-sheet * { box-sizing: border-box; -webkit-print-color-adjust: exact; print-color-adjust: exact }
.matrix-sheet + .matrix-sheet { padding-top: 12px }
.matrix-sheet:last-child { break-after: auto }
.matrix-sheet header { display: flex; justify-content: space-between; align-items: flex-end; margin-bottom: 12px }
.matrix-sheet h2 { margin: 0; padding-left: 10px; border-left: 4px solid ${C.sage}; font-size: 17px; line-height: 1.2; color: ${C.sage} }
.matrix-sheet header p { margin: 5px 0 0; font-size: 9.5px; color: ${C.inkSoft} }
.matrix-sheet header span { margin-left: 16px; font-size: 9px; white-space: nowrap; color: ${C.inkMute} }
.matrix-frame { overflow: hidden; border: 1px solid ${C.lineStrong}; border-radius: 8px }
.matrix-frame table { width: 100%; table-layout: fixed; border-collapse: collapse }
.matrix-frame thead, .matrix-frame tr { break-inside: avoid } .matrix-frame .large { break-inside: auto }
.matrix-frame th, .matrix-frame td { padding: 6px 7px; border: 1px solid ${C.line}; vertical-align: top; text-align: left; word-break: break-word }
.matrix-frame tr > :first-child { border-left: 0 } .matrix-frame tr > :last-child { border-right: 0 }
.matrix-frame thead th { border-top: 0; text-align: center; color: ${C.sageDeep}; background: ${C.sageSoft} }
.matrix-frame tbody tr:last-child > * { border-bottom: 0 }
.matrix-frame tr > .indicator { width: 150px; text-align: left; font-size: 10.5px }
.matrix-frame tbody .indicator { background: ${C.paperWarm} }
.matrix-frame small { display: block; margin-top: 3px; font-size: 7.5px; font-weight: 400; color: ${C.inkMute} }
.matrix-frame .date { font-size: 9px; font-weight: 700; white-space: nowrap; color: ${C.sageDeep} }
.matrix-frame .point + .point { margin-top: 5px; padding-top: 5px; border-top: 1px dashed ${C.lineStrong} }
.matrix-frame tr.large .point:not(.large) { display: inline-block; width: calc(25% - 16px); min-width: 120px; margin: 5px 16px 0 0; padding: 0; border: 0; vertical-align: top }
.matrix-frame .value { font-size: 11px; font-weight: 700; font-variant-numeric: tabular-nums }
.matrix-frame .unit { font-size: 8px; font-weight: 400; color: ${C.inkSoft} }
.matrix-frame .line { font-size: 7.8px; line-height: 1.35; color: ${C.inkSoft} }
.matrix-frame td.empty { vertical-align: middle; text-align: center; color: ${C.inkGhost} }
.matrix-note { margin: 10px 0 0; break-before: avoid; break-inside: avoid; text-align: center; font-size: 8.5px; color: ${C.inkMute} }
`

import { visualTextUnits } from '@/export/document/lab-matrix-sheets'
import {
  classOfBlock,
  esc,
  exportPointRawDetail,
  exportPointReference,
  exportPointUnit,
  exportPointValue,
  fmtDate,
  isMuchText,
  joinTexts,
  ownName,
} from '@/export/document/report-texts'
import type { ExportPayload } from '@/export/export-payload'
import { pdfMarkerCssColor } from '@/export/pdf/marker-colours'
import { SEAM } from '@/export/pdf/page-seams'
import { exportPointDate } from '@/export/trend-read-model'
import {
  clusterExportVisits,
  dayOfDocument,
  type ExportVisit,
  type ExportVisitEntry,
  titleOfDocument,
} from '@/export/visits'
import { compareTexts } from '@/indicators/collation'
import type { MedicalDocument } from '@/reports/papers/material-records'
import type { TrendPoint } from '@/trends/trend-records'

interface LabItem {
  kind: 'lab'
  groupName: string
  seriesName: string
  /** The trend has several series, and the name of each is needed to tell them apart. */
  multiSeries: boolean
  point: TrendPoint
}

interface DocumentItem {
  kind: 'document'
  document: MedicalDocument
}

type PacketItem = LabItem | DocumentItem
export type VisitPacket = ExportVisit<PacketItem>

type PacketPayload = Pick<ExportPayload, 'organizedLabGroups' | 'medicalDocuments'>

/** Results of reports and other papers by visit. What the person typed in belongs to none. */
export function buildVisitPackets({
  organizedLabGroups = [],
  medicalDocuments,
}: PacketPayload): VisitPacket[] {
  const entries: ExportVisitEntry<PacketItem>[] = []
  const met = new Set<string>()
  for (const { displayName: groupName, series } of organizedLabGroups) {
    const multiSeries = series.length > 1
    for (const { displayName: seriesName, points } of series) {
      for (const point of points) {
        if (point.sourceKind !== 'report' || !point.reportId || met.has(point.id)) continue
        met.add(point.id)
        entries.push({
          date: exportPointDate(point),
          hospitalName: point.hospitalName ?? '',
          value: { kind: 'lab', groupName, seriesName, multiSeries, point },
        })
      }
    }
  }
  for (const document of medicalDocuments) {
    entries.push({
      date: dayOfDocument(document),
      hospitalName: document.hospitalName ?? '',
      value: { kind: 'document', document },
    })
  }
  return clusterExportVisits(entries)
}

const labItemsOf = (items: readonly PacketItem[]) => items.filter((item) => item.kind === 'lab')
const documentsOf = (items: readonly PacketItem[]) =>
  items.flatMap((item) => (item.kind === 'document' ? item.document : []))
const countReports = (items: readonly LabItem[]) =>
  new Set(items.map(({ point }) => point.reportId)).size

/** What the contents say of all visits. */
export function describeVisitPackets(packets: readonly VisitPacket[]) {
  const items = packets.flatMap((packet) => packet.items)
  const labItems = labItemsOf(items)
  return `${packets.length} 次就诊 · ${countReports(labItems)} 张检验单（${labItems.length} 项） · ${items.length - labItems.length} 份其他资料`
}

export function buildVisitPacketsSection(
  packets: readonly VisitPacket[],
  medicalDocuments: readonly MedicalDocument[],
  ordinal: string,
): string {
  if (packets.length === 0) return ''
  const codes = codeDocuments(medicalDocuments)
  return `${SEAM}<section class="medical-documents-section"><h2 class="sec-title">${ordinal}、按就诊整理的医疗资料</h2>
<p class="section-note">共 ${packets.length} 次就诊，按医院和就诊时间分组；每次就诊先列检验单，再列超声、影像、心电等其他资料原文。内容只按保存记录整理，不作解释或判断。</p>
<div class="material-index"><div class="material-index-head"><span>医院与就诊时间</span><span>资料内容</span></div>
${packets.map(buildIndexRow).join('')}</div></section>
${packets.map((packet, index) => SEAM + buildPacket(packet, index, codes)).join('')}`
}

/** "M01" and so on, newest first. */
function codeDocuments(documents: readonly MedicalDocument[]) {
  const newestFirst = documents
    .map((document) => ({ document, day: dayOfDocument(document) }))
    .sort((a, b) => compareTexts(b.day, a.day))
  return new Map(
    newestFirst.map(({ document }, index) => [document, `M${String(index + 1).padStart(2, '0')}`]),
  )
}

function dateTextOf({ earliestDate, latestDate }: VisitPacket) {
  const latest = fmtDate(latestDate)
  return earliestDate === latestDate ? latest : `${fmtDate(earliestDate)} 至 ${latest}`
}

function buildIndexRow(packet: VisitPacket, index: number) {
  const labItems = labItemsOf(packet.items)
  const documents = documentsOf(packet.items)
  const titles = [...new Set(documents.map(titleOfDocument))].join('、')
  const guide = joinTexts(
    [
      labItems.length > 0 && `${countReports(labItems)} 张检验单 · ${labItems.length} 项`,
      documents.length > 0 && `${documents.length} 份其他资料：${titles}`,
    ],
    ' · ',
  )
  return `<a class="material-index-row" href="#visit-packet-${packet.id}"><b>${packet.id}</b><span><strong>${esc(packet.hospitalName)}</strong><small>${dateTextOf(packet)}</small></span><span>${esc(guide)}</span>${buildMarker('visit-line', index)}</a>`
}

/** By which the pages of the visits are found, to write them into the index. */
const buildMarker = (kind: 'visit' | 'visit-line', index: number) =>
  `<i class="${kind}-marker" style="background: ${pdfMarkerCssColor(kind, index + 1)}" aria-hidden="true"></i>`

function buildPacket(
  packet: VisitPacket,
  index: number,
  codes: ReadonlyMap<MedicalDocument, string>,
) {
  const labItems = labItemsOf(packet.items)
  const heading = `<h4>${labItems.length > 0 ? '随后查看其他医疗资料' : '其他医疗资料'}</h4>`
  const documents = documentsOf(packet.items).map((document, place) =>
    buildDocument(document, codes.get(document)!, place === 0 ? heading : ''),
  )
  return `<section class="visit-packet" id="visit-packet-${packet.id}">${buildMarker('visit', index)}<div class="visit-packet-head"><b>${packet.id}</b><strong>${esc(packet.hospitalName)}</strong><span>${dateTextOf(packet)}</span></div>
${labItems.length > 0 ? buildLabPart(labItems) : ''}${
    documents.length > 0 ? `<div class="packet-part">${documents.join('')}</div>` : ''
  }</section>`
}

function buildLabPart(items: readonly LabItem[]) {
  const rows = [...items]
    .sort((a, b) => compareTexts(b.point.observedAt, a.point.observedAt))
    .map(buildLabRow)
  return `<div class="packet-part"><h4>先看检验单（${countReports(items)} 张 · ${items.length} 项）</h4>
<table class="data-table packet-lab-table"><thead><tr><th>项目</th><th>日期</th><th>结果</th><th>单位</th><th>当次参考</th><th>原始记录</th></tr></thead><tbody>${rows.join('')}</tbody></table></div>`
}

/** What a column for numbers would break into more than two lines. */
const LONG_RESULT = 12

function buildLabRow({ groupName, seriesName, multiSeries, point }: LabItem) {
  const value = exportPointValue(point)
  const unit = exportPointUnit(point)
  const reference = exportPointReference(point)
  const cell = (text: string) => `<td>${esc(text) || '—'}</td>`
  const about = joinTexts([unit && `单位 ${unit}`, reference && `当次参考 ${reference}`], ' · ')
  const detail = exportPointRawDetail(point)
  const isLong = visualTextUnits(value) > LONG_RESULT
  const result = isLong
    ? `<td colspan="${detail ? 3 : 4}"><span class="as-written">${esc(value)}</span>${about && `<small>${esc(about)}</small>`}</td>`
    : cell(value) + cell(unit) + cell(reference)
  const name = joinTexts([groupName, multiSeries && ownName(seriesName, groupName)], ' · ')
  const isLarge = isMuchText(value) || isMuchText(detail)
  return `<tr${isLarge ? ' class="large"' : ''}>${cell(name)}${cell(fmtDate(exportPointDate(point)))}${result}${isLong && !detail ? '' : cell(detail)}</tr>`
}

function buildDocument(document: MedicalDocument, code: string, heading: string) {
  const about = [fmtDate(dayOfDocument(document)), document.departmentName, document.doctorName]
  const [first, ...others] = listFields(document)
  return `<div class="material-document"><div class="${classOfBlock('together', isMuchText(first?.text))}">${heading}<div class="material-document-head"><b>${code}</b><strong>${esc(titleOfDocument(document))}</strong></div><p class="material-document-about">${esc(joinTexts(about, ' · '))}</p>
${first ? buildField(first) : '<p class="section-note">未记录可导出的原文</p>'}</div>${others.map(buildField).join('')}</div>`
}

interface Field {
  label: string | null
  text: string
}

function listFields({ sections, rawText }: MedicalDocument): Field[] {
  const fields = sections
    .filter(({ valueRaw }) => valueRaw.trim())
    .sort((a, b) => a.order - b.order)
    .map(({ labelRaw, valueRaw }) => ({ label: labelRaw, text: valueRaw }))
  if (fields.length > 0 || !rawText?.trim()) return fields
  return [{ label: null, text: rawText }]
}

const buildField = ({ label, text }: Field) =>
  `<div class="${classOfBlock('material-field', isMuchText(text))}"><h5>${esc(label?.trim()) || '原文'}</h5><p class="as-written">${esc(text.trim())}</p></div>`

import { dateOfRecord } from '@/export/document/report-sections'
import {
  classOfBlock,
  displayOrMissing,
  esc,
  fmtDate,
  fmtRange,
  fmtUnit,
  isMuchText,
  MISSING,
} from '@/export/document/report-texts'
import { compareHospitals, UNKNOWN_HOSPITAL } from '@/export/visits'
import { compareTexts } from '@/indicators/collation'
import { formatPlainNumber } from '@/indicators/number-text'
import type { ExportObservation } from '@/metrics/metrics-store'
import type { MedicalRecord } from '@/reports/papers/material-records'

const ROWS_PER_TABLE = 10

interface HospitalPapers {
  hospitalName: string
  /** Both newest first. */
  records: MedicalRecord[]
  observations: ExportObservation[]
}

/** What doctors ordered and, for a report without organised trends, all results, hospital by hospital. */
export function buildVisitAndLabSection(
  records: readonly MedicalRecord[],
  observations: readonly ExportObservation[],
  ordinal: string,
  title = '就诊记录及检查结果',
): string {
  const blocks = groupByHospital(records, observations).map((hospital, index) => {
    const tables = buildLabTables(hospital, index > 0 || hospital.records.length > 0)
    return buildOrders(hospital) + tables
  })
  if (blocks.length === 0) return ''
  return `<section><h2 class="sec-title">${ordinal}、${esc(title)}</h2>${blocks.join('')}</section>`
}

function groupByHospital(
  records: readonly MedicalRecord[],
  observations: readonly ExportObservation[],
): HospitalPapers[] {
  const keyOf = ({ hospitalName }: { hospitalName?: string | null }) =>
    hospitalName?.trim() || UNKNOWN_HOSPITAL
  const recordsOf = Map.groupBy(
    records
      .filter(({ treatment }) => treatment?.trim())
      .sort((a, b) => compareTexts(dateOfRecord(b), dateOfRecord(a))),
    keyOf,
  )
  const resultsOf = Map.groupBy(
    [...observations].sort((a, b) => compareTexts(b.observedAt, a.observedAt)),
    keyOf,
  )
  return [...new Set([...recordsOf.keys(), ...resultsOf.keys()])]
    .map((hospitalName) => {
      const ordered = recordsOf.get(hospitalName) ?? []
      const results = resultsOf.get(hospitalName) ?? []
      const dates = [ordered[0] && dateOfRecord(ordered[0]), results[0]?.observedAt]
      const latestDate =
        dates
          .flatMap((date) => date ?? [])
          .sort(compareTexts)
          .at(-1) ?? ''
      return { hospitalName, latestDate, records: ordered, observations: results }
    })
    .sort(compareHospitals)
}

function buildOrders({ hospitalName, records }: HospitalPapers) {
  if (records.length === 0) return ''
  const entries = records.map(
    (record) =>
      `<div class="${classOfBlock('visit-entry', isMuchText(record.treatment))}"><strong>${fmtDate(dateOfRecord(record))}</strong><span>医嘱</span><p class="as-written">${esc(record.treatment)}</p></div>`,
  )
  return `<h3 class="hospital-name">${esc(hospitalName)}</h3>${entries.join('')}`
}

function buildLabTables({ hospitalName, observations }: HospitalPapers, startsNewPage: boolean) {
  const tables: string[] = []
  for (let start = 0; start < observations.length; start += ROWS_PER_TABLE) {
    const rows = observations.slice(start, start + ROWS_PER_TABLE).map(buildLabRow)
    const newPage = startsNewPage || start > 0 ? ' section-page-break-before' : ''
    tables.push(`<table class="data-table lab-table-chunk${newPage}"><thead><tr><th colspan="6">${esc(hospitalName)} · 检验结果</th></tr>
<tr class="columns"><th>中文名</th><th>缩写</th><th>检测值</th><th>单位</th><th>参考范围</th><th>日期</th></tr></thead><tbody>${rows.join('')}</tbody></table>`)
  }
  return tables.join('')
}

function buildLabRow(observation: ExportObservation, index: number) {
  const { indicatorNameZh, indicatorKey, rawFlag, observedAt } = observation
  return `<tr${index % 2 === 1 ? ' class="alt"' : ''}><td>${esc(indicatorNameZh)}</td><td>${esc(indicatorKey?.toUpperCase())}</td><td class="${flagClass(rawFlag)}">${esc(fmtValue(observation))}</td><td>${esc(fmtUnit(observation))}</td><td>${esc(fmtRef(observation))}</td><td>${fmtDate(observedAt)}</td></tr>`
}

export function fmtValue({ normalizedValue, rawValue }: ExportObservation) {
  return normalizedValue === null ? displayOrMissing(rawValue) : formatPlainNumber(normalizedValue)
}

/** Beside a converted value the printed range would be one of another unit. */
export function fmtRef(observation: ExportObservation) {
  const { normalizedValue, rawReferenceRange, normalizedRefLow, normalizedRefHigh } = observation
  const printed = rawReferenceRange?.trim()
  const range = fmtRange({ low: normalizedRefLow, high: normalizedRefHigh })
  return (normalizedValue === null ? printed || range : range || printed) || MISSING
}

/** The colour follows the mark exactly as it was printed. */
export function flagClass(flag: string | null) {
  return flag === 'H' || flag === 'L' || flag === 'A' ? `flag-${flag.toLowerCase()}` : ''
}

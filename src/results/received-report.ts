import { type Members, readEntries, readEntry } from '@/account/received'
import type { LabReportHeader, LabReportMaterialData } from '@/results/lab-report-data'
import type { EmbeddedIndicator, ReportItem } from '@/results/report-item'
import { isRecord } from '@/store/stored-json'

const HEADER: Members<LabReportHeader> = {
  texts: [
    'id',
    'hospitalName',
    'departmentName',
    'doctorName',
    'patientName',
    'reportType',
    'linkedMedicalRecordId',
    'linkedMedicalDocumentId',
  ],
  words: ['status', 'collectedAt', 'reportedAt', 'createdAt', 'updatedAt', 'imageUrl'],
}

/** The header of a lab report as the service sends it. */
export function readReportHeader(received: unknown): LabReportHeader {
  const header = readEntry(received, HEADER)
  if (!header.id) throw new Error('REPORT_WITHOUT_ID')
  const { _count: counts } = header
  if (counts)
    header._count =
      isRecord(counts) && readEntry<{ items?: unknown }>(counts, { numbers: ['items'] })
  return header
}

const LINE: Members<ReportItem> = {
  texts: [
    'id',
    'reportId',
    'indicatorId',
    'indicatorKey',
    'rawName',
    'rawAbbreviation',
    'canonicalName',
    'resultRaw',
    'unitRaw',
    'referenceRangeRaw',
    'flagRaw',
    'specimenHint',
    'sectionNameRaw',
    'methodRaw',
    'patternRaw',
    'sourceBlockKey',
    'sourceTextRaw',
    'indicatorProjectKey',
    'matchReason',
  ],
  words: ['verificationStatus'],
  numbers: ['resultNumeric', 'referenceLow', 'referenceHigh', 'matchConfidence', 'componentIndex'],
  flags: ['isPreferredForCoreTrend'],
}

const INDICATOR: Members<EmbeddedIndicator & { id?: unknown }> = {
  texts: [
    'id',
    'key',
    'displayNameZh',
    'displayNameEn',
    'abbreviation',
    'canonicalUnit',
    'projectKey',
  ],
  words: ['displayCategory', 'valueType', 'trendRole'],
  flags: ['trendable'],
}

export const readEmbeddedIndicator = <Indicator extends EmbeddedIndicator>(received: unknown) =>
  isRecord(received) ? readEntry<Indicator>(received, INDICATOR) : null

/** Also for lines that an earlier version has stored as they came. */
export function readReportLine(received: unknown): ReportItem {
  const line = readEntry(received, LINE)
  line.rawName ??= ''
  line.verificationStatus ??= 'unverified'
  if (line.indicator) line.indicator = readEmbeddedIndicator(line.indicator)
  return line
}

/** The lines of a report as the service sends them. One without an id couldn't be saved, nor the report with it. */
export function readReportLines(received: unknown, reportId: string): ReportItem[] {
  return readEntries(received, readReportLine).map((line, index) => ({
    ...line,
    id: line.id || `${reportId}:${index}`,
  }))
}

/** A report as an earlier version may have kept it: just as it came. */
export function readKeptReport(kept: LabReportMaterialData, id: string): LabReportMaterialData {
  return {
    ...kept,
    report: readReportHeader({ ...kept.report, id }),
    items: Array.isArray(kept.items) ? kept.items.map(readReportLine) : kept.items,
  }
}

import { compareNames, compareTexts } from '@/indicators/collation'
import type { ListedLabReport } from '@/reports/lab-report-store'
import type { MedicalDocument } from '@/reports/papers/material-records'
import { dayOfPaper, readTypedDay } from '@/reports/papers/typed-day'
import { dayNumber } from '@/store/calendar-days'

/** What came from one hospital within so many days before the newest of it is one visit. */
export const EXPORT_VISIT_WINDOW_DAYS = 7

const UNKNOWN_SOURCE = '来源未记录'
export const UNKNOWN_HOSPITAL = '未知医院'

export interface ExportVisitEntry<Item> {
  /** "YYYY-MM-DD"; empty where unknown. */
  date: string
  hospitalName: string
  value: Item
}

export interface ExportVisit<Item> {
  /** "V01" and so on, in the order of the report. */
  id: string
  hospitalName: string
  earliestDate: string
  latestDate: string
  /** Newest first. */
  items: readonly Item[]
}

export interface ExportVisitPreview extends Omit<ExportVisit<never>, 'items'> {
  reportCount: number
  itemCount: number
  medicalDocumentCount: number
  documentTitles: readonly string[]
}

interface HospitalTime {
  hospitalName: string
  latestDate: string
}

const isUnknown = ({ hospitalName }: HospitalTime) =>
  hospitalName === UNKNOWN_SOURCE || hospitalName === UNKNOWN_HOSPITAL

/** The latest first; what names no hospital comes last. */
export function compareHospitals(a: HospitalTime, b: HospitalTime) {
  return (
    Number(isUnknown(a)) - Number(isUnknown(b)) ||
    compareTexts(b.latestDate, a.latestDate) ||
    compareNames(a.hospitalName, b.hospitalName)
  )
}

/** Newest visits first; those without a hospital come last. */
export function clusterExportVisits<Item>(
  entries: readonly ExportVisitEntry<Item>[],
): ExportVisit<Item>[] {
  const byHospital = new Map<string, (Omit<ExportVisit<Item>, 'id'> & { items: Item[] })[]>()
  for (const { date, hospitalName, value } of [...entries].sort((a, b) =>
    compareTexts(b.date, a.date),
  )) {
    const hospital = hospitalName.trim() || UNKNOWN_SOURCE
    const visits = byHospital.get(hospital) ?? []
    byHospital.set(hospital, visits)
    // Entries come newest first, so only the last visit can be near enough. An unknown date is near to none.
    const visit = visits.at(-1)
    if (visit && dayNumber(visit.latestDate) - dayNumber(date) <= EXPORT_VISIT_WINDOW_DAYS) {
      visit.earliestDate = date
      visit.items.push(value)
    } else {
      visits.push({ hospitalName: hospital, earliestDate: date, latestDate: date, items: [value] })
    }
  }
  return [...byHospital.values()]
    .flat()
    .sort(compareHospitals)
    .map((visit, index) => ({ id: `V${String(index + 1).padStart(2, '0')}`, ...visit }))
}

/** The day printed on a paper or, where it has none, the day it came in. Empty where nobody can read it. */
function dayPrintedOn(date: string | null | undefined, createdAt: string | null | undefined) {
  return date?.trim() ? (readTypedDay(date) ?? '') : dayOfPaper(null, createdAt ?? null)
}

export function dayOfDocument({ documentDate, createdAt }: MedicalDocument) {
  return dayPrintedOn(documentDate, createdAt)
}

export function titleOfDocument({ titleRaw }: MedicalDocument) {
  return titleRaw?.trim() || '其他医疗资料'
}

/** A paper without a readable date may belong to any time, so no range leaves it out. */
const isSince = (day: string, since = '') => day === '' || day >= since

/** Those from the given day on, newest first. */
export function filterMedicalDocumentsForExport<Document extends MedicalDocument>(
  documents: readonly Document[],
  since?: string,
): Document[] {
  return documents
    .map((document) => ({ document, day: dayOfDocument(document) }))
    .filter(({ day }) => isSince(day, since))
    .sort(
      (a, b) =>
        compareTexts(b.day, a.day) ||
        compareTexts(b.document.updatedAt ?? '', a.document.updatedAt ?? ''),
    )
    .map(({ document }) => document)
}

type ReportForVisit = Pick<
  ListedLabReport,
  'reportDate' | 'createdAt' | 'hospitalName' | 'observationCount'
>

/** The visits of a report before it is made. */
export function buildExportVisitPreview(
  reports: readonly ReportForVisit[],
  documents: readonly MedicalDocument[],
  since?: string,
): ExportVisitPreview[] {
  const entries: ExportVisitEntry<{ itemCount: number; title: string | null }>[] = [
    ...reports
      .map((report) => ({
        date: dayPrintedOn(report.reportDate, report.createdAt),
        hospitalName: report.hospitalName ?? '',
        value: { itemCount: report.observationCount, title: null },
      }))
      .filter(({ date }) => isSince(date, since)),
    ...filterMedicalDocumentsForExport(documents, since).map((document) => ({
      date: dayOfDocument(document),
      hospitalName: document.hospitalName ?? '',
      value: { itemCount: 0, title: titleOfDocument(document) },
    })),
  ]
  return clusterExportVisits(entries).map(({ items, ...visit }) => {
    const titles = items.flatMap(({ title }) => title ?? [])
    return {
      ...visit,
      reportCount: items.length - titles.length,
      itemCount: items.reduce((sum, { itemCount }) => sum + itemCount, 0),
      medicalDocumentCount: titles.length,
      documentTitles: [...new Set(titles)],
    }
  })
}

export interface ExportHospitalPreview {
  hospitalName: string
  reportCount: number
  itemCount: number
  /** Empty where unknown. */
  earliestDate: string
  latestDate: string
}

/** The hospitals of the lab reports from the given day on, the last one visited first. */
export function buildExportHospitalPreview(
  reports: readonly ReportForVisit[],
  since?: string,
): ExportHospitalPreview[] {
  const dated = reports
    .map((report) => ({ ...report, date: dayPrintedOn(report.reportDate, report.createdAt) }))
    .filter(({ date }) => isSince(date, since))
  const hospitals = Map.groupBy(dated, (report) => report.hospitalName?.trim() || UNKNOWN_HOSPITAL)
  return Array.from(hospitals, ([hospitalName, ofHospital]) => {
    const dates = ofHospital.flatMap(({ date }) => date || []).sort(compareTexts)
    return {
      hospitalName,
      reportCount: ofHospital.length,
      itemCount: ofHospital.reduce((sum, { observationCount }) => sum + observationCount, 0),
      earliestDate: dates[0] ?? '',
      latestDate: dates.at(-1) ?? '',
    }
  }).sort(compareHospitals)
}

export interface ExportMedicalDocumentPreview {
  id: string
  title: string
  hospitalName: string
  /** Empty where unknown. */
  date: string
  sectionLabels: readonly string[]
}

export function buildExportMedicalDocumentPreview(
  documents: readonly MedicalDocument[],
  since?: string,
): ExportMedicalDocumentPreview[] {
  return filterMedicalDocumentsForExport(documents, since).map((document) => {
    const labels = document.sections.flatMap(({ labelRaw }) => labelRaw?.trim() || [])
    return {
      id: document.id,
      title: titleOfDocument(document),
      hospitalName: document.hospitalName?.trim() || UNKNOWN_SOURCE,
      date: dayOfDocument(document),
      sectionLabels: [...new Set(labels)].slice(0, 3),
    }
  })
}

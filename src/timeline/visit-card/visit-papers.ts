import type { Href } from 'expo-router'
import { medicalDocumentBeginning } from '@/reports/papers/medical-document-sections'
import { formatReportType } from '@/results/report-labels'
import { fmtDateZh } from '@/timeline/day-texts'
import type { PaperGlyphKind } from '@/timeline/glyphs'
import { textMatches } from '@/timeline/highlight'
import type {
  TimelineVisit,
  VisitMedicalDocument,
  VisitMedicalRecord,
  VisitReport,
} from '@/timeline/timeline-visit'
import { t } from '@/ui/locale'
import { C } from '@/ui/tokens'

/** One paper as a row of its visit's card. */
export interface VisitPaper {
  key: string
  glyph: PaperGlyphKind
  title: string
  /** Beside the title; empty where the paper tells none. */
  date: string
  detail: string
  badge?: { text: string; color: string; backgroundColor: string }
  /** Where it opens; a report that the service doesn't know yet opens nowhere. */
  path: Href | null
}

export function listVisitPapers(visit: TimelineVisit): VisitPaper[] {
  return [
    ...visit.reports.map((report) => ({
      key: `report ${report.id}`,
      glyph: 'page' as const,
      title: formatReportType(report.reportType),
      date: writeDate(report.collectedAt),
      detail:
        report.itemCount > 0
          ? t('timeline.savedMetrics', { count: report.itemCount })
          : t('timeline.zeroMetrics'),
      badge: reportBadge(report),
      path: report.serverId === null ? null : pathTo('/report/[id]', report.serverId),
    })),
    ...visit.localImageArchives.map((archive) => ({
      key: `archive ${archive.id}`,
      glyph: 'page' as const,
      title: ARCHIVE_TITLE,
      date: writeDate(archive.archiveDate),
      detail: firstText(archive.departmentName) ?? '未进行内容识别',
      badge: { text: NOT_READ, color: C.skyText, backgroundColor: C.skySoft },
      path: pathTo('/local-archive/[id]', archive.id),
    })),
    ...visit.medicalRecords.map((record) => ({
      key: `record ${record.id}`,
      glyph: 'clipboard' as const,
      title: firstText(record.diagnosis, record.chiefComplaint) ?? t('timeline.medicalRecord'),
      date: writeDate(record.visitDate),
      detail: firstText(record.departmentName) ?? recordInvitation(record),
      path: pathTo('/medical-record/[id]', record.id),
    })),
    ...visit.medicalDocuments.map((document) => ({
      key: `document ${document.id}`,
      glyph: 'page' as const,
      title: documentTitle(document),
      date: writeDate(document.documentDate),
      detail:
        firstText(document.departmentName, medicalDocumentBeginning(document)) ?? '查看识别原文',
      path: pathTo('/medical-document/[id]', document.id),
    })),
  ]
}

/** More than one line shows. */
const TAG_LENGTH = 80
const LEAD_LENGTH = 8
const MOST_HIT_TAGS = 3

const ARCHIVE_TITLE = '原图存档'
const NOT_READ = '未识别'

const documentTitle = ({ titleRaw }: VisitMedicalDocument) => firstText(titleRaw) ?? '医疗资料'

const onOneLine = (text: string) => text.trim().replace(/\s+/g, ' ')

const writeDate = (date: string | null) => (date?.trim() ? fmtDateZh(date) : '')

type PaperPathname =
  | '/report/[id]'
  | '/local-archive/[id]'
  | '/medical-record/[id]'
  | '/medical-document/[id]'

const pathTo = (pathname: PaperPathname, id: string): Href => ({ pathname, params: { id } })

function recordInvitation({ diagnosis, chiefComplaint, treatment }: VisitMedicalRecord) {
  const hasContent = firstText(diagnosis, chiefComplaint, treatment) !== undefined
  return t(hasContent ? 'timeline.viewDetails' : 'timeline.fillRecord')
}

function reportBadge({ status }: VisitReport) {
  if (status === 'failed') {
    return { text: t('timeline.failed'), color: C.coral, backgroundColor: C.coralSoft }
  }
  if (status === 'extracting' || status === 'uploaded') {
    return { text: t('timeline.processing'), color: C.sky, backgroundColor: C.skySoft }
  }
  return { text: t('timeline.saved'), color: C.sageDeep, backgroundColor: C.sageSoft }
}

/** The first that isn't blank. */
function firstText(...texts: (string | null)[]) {
  return texts.find((text) => text?.trim()) ?? undefined
}

/** All that the papers of a visit can be found by. */
export const visitPaperTexts = (visit: TimelineVisit) => [
  ...visit.reports.map(({ reportType }) => formatReportType(reportType)),
  ...visit.medicalRecords.flatMap((record) => [
    record.departmentName,
    record.diagnosis,
    record.chiefComplaint,
    record.treatment,
    record.notes,
  ]),
  ...visit.medicalDocuments.flatMap((document) => [
    documentTitle(document),
    document.departmentName,
    document.rawText,
  ]),
  ...visit.localImageArchives.flatMap(({ departmentName, doctorName }) => [
    ARCHIVE_TITLE,
    NOT_READ,
    departmentName,
    doctorName,
  ]),
]

/** Short texts that say why a search has found the visit. */
export function visitHitTags(visit: TimelineVisit, query: string) {
  return visitPaperTexts(visit)
    .filter((text) => textMatches(text, query))
    .slice(0, MOST_HIT_TAGS)
    .map((text) => excerptAround(text!, query))
}

/** A tag has one short line, and what was found may stand pages into a document. */
function excerptAround(text: string, query: string) {
  const start = text.toLowerCase().indexOf(query.toLowerCase()) - LEAD_LENGTH
  const excerpt = text.slice(Math.max(start, 0), Math.max(start, 0) + TAG_LENGTH)
  return (start > 0 ? '…' : '') + onOneLine(excerpt)
}

import type { ListedLabReport } from '@/reports/lab-report-store'
import type { LocalImageArchive } from '@/reports/papers/image-archive-store'
import type { LocalMedicalDocument, LocalMedicalRecord } from '@/reports/papers/material-records'
import { dayOfPaper } from '@/reports/papers/typed-day'
import { dayNumber } from '@/store/calendar-days'
import type { TimelineVisit } from '@/timeline/timeline-visit'

interface VisitPapers {
  reports: readonly ListedLabReport[]
  archives: readonly LocalImageArchive[]
  records: readonly LocalMedicalRecord[]
  documents: readonly LocalMedicalDocument[]
}

interface DatedVisit {
  /** The day of the paper that opened it. */
  date: string
  dayNumber: number
  visit: TimelineVisit
}

/** Papers of one hospital this close to the first one belong to the same visit. */
const LONGEST_VISIT_DAYS = 7

/** Puts the papers of one hospital and time together, in the order in which the visits were opened. */
export function groupVisits({ reports, archives, records, documents }: VisitPapers) {
  const visits: DatedVisit[] = []
  const byHospital = new Map<string, DatedVisit[]>()

  function visitOf(
    paper: { hospitalName: string | null; createdAt: string | null },
    paperDate: string | null,
  ) {
    const hospital = paper.hospitalName?.trim() ?? ''
    const date = dayOfPaper(paperDate, paper.createdAt)
    const ofHospital = byHospital.get(hospital) ?? []
    byHospital.set(hospital, ofHospital)
    // Without a hospital only papers of one day can belong together.
    const longestDays = hospital ? LONGEST_VISIT_DAYS : 0
    const day = dayNumber(date)
    const known = ofHospital.find(
      // Those without any day are one visit, too: the id of each must be its own.
      (other) => other.date === date || Math.abs(other.dayNumber - day) <= longestDays,
    )
    if (known) return known.visit
    const visit: TimelineVisit = {
      id: `visit-${date}-${hospital}`,
      hospitalName: hospital || '未知医院',
      reports: [],
      medicalRecords: [],
      medicalDocuments: [],
      localImageArchives: [],
    }
    const opened = { date, dayNumber: day, visit }
    visits.push(opened)
    ofHospital.push(opened)
    return visit
  }

  for (const report of reports) {
    const { id, serverId, reportType, reportDate: collectedAt, status, observationCount } = report
    const shown = { id, serverId, reportType, collectedAt, status, itemCount: observationCount }
    visitOf(report, collectedAt).reports.push(shown)
  }
  for (const archive of archives) {
    visitOf(archive, archive.archiveDate).localImageArchives.push(archive)
  }
  for (const record of records) visitOf(record, record.visitDate).medicalRecords.push(record)
  for (const document of documents) {
    visitOf(document, document.documentDate).medicalDocuments.push(document)
  }
  return visits
}

import { clearAllTrendsTestData, seedAllTrendsTestData } from '@/dev-seed/all-trends-data'
import { SAMPLE_MEDICAL_RECORDS, SAMPLE_MEDICATIONS } from '@/dev-seed/export-records'
import {
  SAMPLE_DETAIL_REPORTS,
  SAMPLE_INDICATORS,
  SAMPLE_REPORTS,
  type SampleIndicator,
  type SampleReport,
  type SampleResult,
} from '@/dev-seed/export-results'
import { dateDaysAgo } from '@/dev-seed/sample-days'
import { dailyMedicationRow } from '@/dev-seed/sample-medications'
import { deleteById, printRange, writeRow } from '@/dev-seed/sample-rows'
import { TIMELINE_TEST_RECORDS } from '@/dev-seed/timeline-records'
import type { Sql } from '@/platform/database.types'
import { nowISO } from '@/store/ids-and-times'
import { getDb } from '@/store/local-db'

/** A patient's history for the timeline and the report for the doctor: visits, results, medicines, check-ins. */
export async function seedExportTestData() {
  const db = await getDb()
  await seedTimelineTestData(db)
  await seedMedicalRecords(db)
  await seedMedications(db)
  await seedReports(db)
  await seedCheckIns(db)
  await seedAllTrendsTestData(db)
}

export async function clearExportTestData() {
  const db = await getDb()
  await clearTimelineTestData(db)
  await clearAllTrendsTestData(db)
  await deleteById(db, 'medical_records', 'test-mr-')
  await deleteById(db, 'medications', 'test-med-')
  await deleteById(db, 'observations', 'test-obs-')
  for (const column of ['id', 'server_id']) {
    await deleteById(db, 'lab_reports', 'test-detail-report-', column)
    await deleteById(db, 'lab_reports', 'test-core-report-', column)
  }
  await deleteById(db, 'daily_checkins', 'test-ci-')
}

async function seedTimelineTestData(db: Sql) {
  await clearTimelineTestData(db)
  const now = nowISO()
  const times = { created_at: now, updated_at: now }
  for (const record of TIMELINE_TEST_RECORDS) {
    await writeRow(db, 'manual_timeline_records', {
      id: record.id,
      record_type: record.type,
      record_date: dateDaysAgo(record.daysAgo),
      title: record.title ?? null,
      hospital_name: record.hospitalName ?? null,
      department_name: record.departmentName ?? null,
      doctor_name: record.doctorName ?? null,
      examination_notes: record.examinationNotes ?? null,
      notes: record.notes ?? null,
      ...times,
    })
    for (const [position, line] of (record.medications ?? []).entries()) {
      await writeRow(db, 'manual_timeline_medications', {
        id: `test-timeline-medication-${record.id}-${position + 1}`,
        record_id: record.id,
        ...line,
        position,
        ...times,
      })
    }
  }
}

async function clearTimelineTestData(db: Sql) {
  const prefix = 'test-timeline-record-'
  await deleteById(db, 'manual_timeline_medications', prefix, 'record_id')
  await deleteById(db, 'manual_timeline_attachments', prefix, 'record_id')
  await deleteById(db, 'manual_timeline_records', prefix)
}

async function seedMedicalRecords(db: Sql) {
  for (const record of SAMPLE_MEDICAL_RECORDS) {
    const row = {
      id: record.id,
      image_uri: null,
      hospital_name: record.hospital,
      visit_date: record.visitDate,
      chief_complaint: record.chiefComplaint,
      present_illness: record.presentIllness,
      past_history: record.pastHistory,
      diagnosis: record.diagnosis,
      prescribed_medications: JSON.stringify(record.prescribed),
      treatment: record.treatment,
      notes: null,
      created_at: nowISO(),
      updated_at: nowISO(),
    }
    await writeRow(db, 'medical_records', row, 'IGNORE')
  }
}

async function seedMedications(db: Sql) {
  for (const [index, medication] of SAMPLE_MEDICATIONS.entries()) {
    await writeRow(db, 'medications', dailyMedicationRow(medication, index, nowISO()), 'IGNORE')
  }
}

async function seedReports(db: Sql) {
  for (const [index, report] of SAMPLE_REPORTS.entries()) {
    const reportId = `test-core-report-${index + 1}`
    const lines = report.results.map((result) => describeLine(result, reportId))
    await writeReport(db, `test-core-report-local-${index + 1}`, report, 5, lines)
  }
  for (const [index, report] of SAMPLE_DETAIL_REPORTS.entries()) {
    const reportId = `test-detail-report-${index + 1}`
    const id = `test-detail-item-${index + 1}`
    const lines = report.results.map((result) => describeDetail(result, reportId, id))
    await writeReport(db, `test-detail-report-local-${index + 1}`, report, 1, lines)
  }
}

function describeLine(result: SampleResult, reportId: string) {
  const { nameZh, category, unit }: SampleIndicator = SAMPLE_INDICATORS[result.key]
  return {
    id: `test-core-report-item-${result.id}`,
    reportId,
    indicatorId: `test-ind-${result.key}`,
    ...printLine(result),
    matchConfidence: 100,
    specimenHint: null,
    sectionNameRaw: '开发演示',
    methodRaw: null,
    isPreferredForCoreTrend: true,
    indicator: {
      key: result.key,
      displayNameZh: nameZh,
      displayNameEn: nameZh,
      abbreviation: null,
      canonicalUnit: unit,
      displayCategory: category,
      trendable: true,
    },
  }
}

function describeDetail(result: SampleResult, reportId: string, id: string) {
  const printed = printLine(result)
  return { id, reportId, indicatorId: null, ...printed, matchConfidence: null, indicator: null }
}

function printLine({ key, result, flag }: SampleResult) {
  const { nameZh, unit, refLow, refHigh }: SampleIndicator = SAMPLE_INDICATORS[key]
  return {
    rawName: nameZh,
    rawAbbreviation: null,
    canonicalName: nameZh,
    resultRaw: String(result),
    resultNumeric: typeof result === 'number' ? result : null,
    unitRaw: unit,
    referenceRangeRaw: printRange(refLow, refHigh),
    referenceLow: refLow,
    referenceHigh: refHigh,
    flagRaw: flag ?? null,
    verificationStatus: 'verified',
  }
}

type SampleLine = ReturnType<typeof describeLine> | ReturnType<typeof describeDetail>

async function writeReport(
  db: Sql,
  id: string,
  report: SampleReport,
  version: number,
  lines: readonly SampleLine[],
) {
  const { reportId } = lines[0]!
  const row = {
    id,
    server_id: reportId,
    image_uri: null,
    hospital_name: report.hospital,
    report_date: report.date,
    report_type: report.type,
    doctor_name: null,
    status: 'verified',
    created_at: morningOf(report.date),
    review_snapshot_json: JSON.stringify({ version, reportId, savedAt: nowISO(), items: lines }),
  }
  await writeRow(db, 'lab_reports', row, 'REPLACE')
  for (const [index, result] of report.results.entries()) {
    await writeObservation(db, report, result, lines[index]!)
  }
}

async function writeObservation(
  db: Sql,
  { hospital, date }: SampleReport,
  { id, key }: SampleResult,
  line: SampleLine,
) {
  const row = {
    id,
    indicator_id: line.indicatorId,
    indicator_key: key,
    indicator_name_zh: line.rawName,
    display_category: SAMPLE_INDICATORS[key].category,
    canonical_unit: line.unitRaw,
    observed_at: morningOf(date),
    raw_value: line.resultRaw,
    raw_unit: line.unitRaw,
    raw_flag: line.flagRaw,
    raw_reference_range: line.referenceRangeRaw,
    normalized_value: line.resultNumeric,
    normalized_unit: line.unitRaw,
    normalized_ref_low: line.referenceLow,
    normalized_ref_high: line.referenceHigh,
    hospital_name: hospital,
    report_type: '检验报告',
    source_report_id: line.reportId,
    source_report_item_id: line.id,
    verification_status: 'verified',
    created_at: nowISO(),
  }
  await writeRow(db, 'observations', row, 'IGNORE')
  // One that an earlier run left belongs to the reports of this run.
  await db.run(
    'UPDATE observations SET source_report_id = ?, source_report_item_id = ? WHERE id = ?',
    [line.reportId, line.id, id],
  )
}

const morningOf = (date: string) => `${date}T08:00:00.000Z`

const FLARE_DAYS = [7, 8, 9, 10, 30, 31, 32, 33]
const RASH_DAYS = [8, 9, 31]
const ULCER_DAYS = [10, 33]
const NOTES = new Map([
  [7, '今天关节特别痛，手腕也肿了。'],
  [9, '皮疹又出来了，感觉快要复发了。'],
  [14, '好多了，没那么痛了。'],
  [31, '关节连着痛了好几天，脸上也有红斑。'],
  [38, '状态不错，出门散了步。'],
  [43, '睡得比之前好，精神足了很多。'],
])

async function seedCheckIns(db: Sql) {
  for (let daysAgo = 44; daysAgo >= 0; daysAgo--) {
    const date = dateDaysAgo(daysAgo)
    const row = {
      id: `test-ci-${date}`,
      date,
      medications: '[]',
      symptoms: JSON.stringify(describeDay(daysAgo)),
      note: NOTES.get(daysAgo) ?? null,
      created_at: nowISO(),
      updated_at: nowISO(),
    }
    // A day on which the person has checked in stays as they told it.
    await writeRow(db, 'daily_checkins', row, 'IGNORE')
  }
}

function describeDay(daysAgo: number) {
  const isFlare = FLARE_DAYS.includes(daysAgo)
  return {
    fatigue: isFlare ? 'quite_tired' : daysAgo % 5 === 0 ? 'good' : 'slightly_tired',
    jointDiscomfort: isFlare ? 'moderate' : daysAgo % 7 === 0 ? 'mild' : 'none',
    ...(RASH_DAYS.includes(daysAgo) && { rash: true }),
    ...(ULCER_DAYS.includes(daysAgo) && { mouthUlcer: true }),
  }
}

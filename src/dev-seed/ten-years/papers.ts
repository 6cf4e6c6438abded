/*
 * Writes the clinic records and other medical documents of the ten years. Each clinic note is
 * matched with a specialist visit, and that visit's day and hospital then decide the quoted
 * results, history, diagnosis and prescription. The quotes and the activity score both measure
 * blood and urine for the same visit, so the text and the score rest on the same sources.
 * Documents are simpler: they take their date straight from their month, without a visit.
 */
import { CLINIC_NOTES, type Quote } from '@/dev-seed/ten-years/clinic-notes'
import { DOCUMENTS } from '@/dev-seed/ten-years/documents'
import { LABORATORIES, printLine } from '@/dev-seed/ten-years/lab-reports'
import { measureBlood, measureUrine } from '@/dev-seed/ten-years/lab-values'
import {
  activityOn,
  type LifeCourse,
  startOfMonth,
  type Visit,
} from '@/dev-seed/ten-years/life-course'
import { prescribe } from '@/dev-seed/ten-years/medicines'
import type { MedicalDocument, MedicalRecord } from '@/reports/papers/material-records'

/** What the specialist wrote, with the results of the same day's reports. */
export function makeMedicalRecords(life: LifeCourse): MedicalRecord[] {
  // `filter` makes a new array, which `nearestVisit` may shorten without touching the visits of
  // the life. There must be at least as many specialist visits as notes, because `reduce` throws
  // on an empty list.
  const visits = life.visits.filter(({ reason }) => reason === 'specialist')
  return CLINIC_NOTES.map(({ month, complaint, illness, advice, notes, type }) => {
    const visit = nearestVisit(visits, startOfMonth(month))
    const { hospital, department } = LABORATORIES[visit.hospital]
    const date = life.dateOf(visit.day)
    return {
      id: `ten-years-record-${date}`,
      documentType: type ?? 'medical_record',
      hospitalName: hospital,
      departmentName: department,
      visitDate: date,
      chiefComplaint: complaint,
      presentIllness: illness(quoteResultsOf(life, visit)),
      pastHistory: tellHistory(life, visit.day),
      diagnosis: diagnose(life, visit),
      // What is changed at the visit holds from the next day on.
      prescribedMedications: type === 'procedure_form' ? null : prescribe(life, visit.day + 1),
      treatment: type === 'procedure_form' ? advice : advice + describeChanges(life, visit.day),
      notes: notes ?? null,
      createdAt: `${date}T11:50:00.000Z`,
    }
  })
}

/** Each visit is written about once. */
function nearestVisit(visits: Visit[], day: number) {
  const distance = (visit: Visit) => Math.abs(visit.day - day)
  // Of two visits equally far away the earlier stays, as only a smaller distance replaces it.
  const nearest = visits.reduce((best, visit) => (distance(visit) < distance(best) ? visit : best))
  visits.splice(visits.indexOf(nearest), 1)
  return nearest
}

/**
 * Compares the prescription of the visit day with that of the next, when changes take effect. Each
 * medicine found in both is struck from `before`, so what remains there at the end has been
 * stopped.
 */
function describeChanges(life: LifeCourse, day: number) {
  const before = new Map(prescribe(life, day).map((line) => [line.name, line]))
  const after = prescribe(life, day + 1)
  const changes = after.flatMap(({ name, dose, frequency }) => {
    const earlier = before.get(name)
    before.delete(name)
    if (!earlier) return `加用${name} ${dose}，${frequency}`
    const isSame = earlier.dose === dose && earlier.frequency === frequency
    return isSame ? [] : `${name}改为${dose}，${frequency}`
  })
  for (const name of before.keys()) changes.push(`停用${name}`)
  return `${changes.join('；') || '用药不变'}。`
}

function quoteResultsOf(life: LifeCourse, visit: Visit): Quote {
  const laboratory = LABORATORIES[visit.hospital]
  const values = { ...measureBlood(life, visit), ...measureUrine(visit) }
  const tests = Object.values(laboratory.panels).flatMap((panel) => panel.tests)
  // The values are measured once, and the returned function looks up each quoted key. A note may
  // quote only what this hospital's panels print; other keys throw.
  return (key) => {
    const test = tests.find(([name]) => name === key)
    if (!test) throw new Error(`TEN_YEARS_TEST_MISSING:${key}`)
    const { resultRaw, unitRaw } = printLine(test, values, laboratory)
    // A unit that is a power of ten needs a sign before it: 4.2 with 10*9/L reads 4.2×10*9/L.
    return `${resultRaw}${unitRaw?.startsWith('10') ? '×' : ''}${unitRaw ?? ''}`
  }
}

/**
 * Parts that do not apply yet are false and filtered out. Day 800 gives 2 full years, and the
 * first year names none.
 */
function tellHistory({ dayOfChange }: LifeCourse, day: number) {
  const years = Math.floor(day / 365.25)
  const parts = [
    years > 0 && `系统性红斑狼疮病史${years}年`,
    day > dayOfChange(20.2) && '曾因硫唑嘌呤致肝酶升高停药',
    day > startOfMonth(29) && '狼疮性肾炎Ⅳ型，肾活检证实',
    '青霉素皮试阳性',
    '否认高血压、糖尿病家族史',
  ]
  return `${parts.filter(Boolean).join('；')}。`
}

/**
 * Nephritis, once past its month, stays in the diagnosis even when the kidneys are quiet.
 */
function diagnose(life: LifeCourse, visit: Visit) {
  const hasNephritis = visit.day > startOfMonth(28)
  const score = scoreActivity(life, visit)
  const state =
    score >= 15 ? '重度活动' : score >= 10 ? '中度活动' : score >= 5 ? '轻度活动' : '病情稳定'
  return `系统性红斑狼疮，${state}（SLEDAI-2K ${score}分）${hasNephritis ? '；狼疮性肾炎' : ''}`
}

/** The usual score: what was found in the last days, by its weight. */
function scoreActivity(life: LifeCourse, visit: Visit) {
  const { joints, skin } = activityOn(visit.day)
  const blood = measureBlood(life, visit)
  const urine = measureUrine(visit)
  // The two skin lines add up: on day 0 skin at 0.9 meets both and gives 4, and joints at 0.9 give
  // 4 more, so the score is at least 8 before any laboratory result.
  const findings: [weight: number, isFound: boolean][] = [
    [4, joints > 0.35],
    [4, Number(urine.upcr) > 56],
    [4, Number(urine.rbc_urine) > 30],
    [4, urine.rbc_cast !== 0],
    [2, skin > 0.3],
    [2, skin > 0.6],
    [2, blood.c3! < 0.79],
    [2, blood.anti_dsdna_quantitative! > 100],
    [1, blood.wbc! < 3],
    [1, blood.plt! < 100],
  ]
  return findings.reduce((sum, [weight, isFound]) => sum + (isFound ? weight : 0), 0)
}

export function makeMedicalDocuments(life: LifeCourse): MedicalDocument[] {
  return DOCUMENTS.map(({ month, title, hospital, department, doctor, sections }) => {
    const date = life.dateOf(startOfMonth(month))
    // The id rests on the date alone, so no two documents may begin on the same day. Section ids
    // count from 1, but `order` from 0.
    const id = `ten-years-document-${date}`
    return {
      id,
      titleRaw: title,
      hospitalName: LABORATORIES[hospital].hospital,
      departmentName: department,
      doctorName: doctor,
      documentDate: date,
      sections: sections.map(([labelRaw, valueRaw], order) => ({
        id: `${id}-${order + 1}`,
        labelRaw,
        valueRaw,
        order,
      })),
      extractionVersion: 1,
      createdAt: `${date}T12:05:00.000Z`,
    }
  })
}

/*
 * Produces the laboratory reports of a whole life course. makeLabReports walks the visits in order
 * and picks the panels that are due, makeReport measures the values of that day, and printLine
 * words each one as that hospital prints it. The only state carried from visit to visit is the day
 * on which each panel was last done. Values are measured anew for each panel, yet they agree
 * within a visit because their randomness is seeded by the day.
 */
import { type LabValues, measureBlood, measureUrine } from '@/dev-seed/ten-years/lab-values'
import { CITY_HOSPITAL } from '@/dev-seed/ten-years/laboratories/city-hospital'
import { DISTRICT_HOSPITAL } from '@/dev-seed/ten-years/laboratories/district-hospital'
import type {
  Laboratory,
  PanelName,
  PrintedTest,
} from '@/dev-seed/ten-years/laboratories/laboratory'
import { UNIVERSITY_HOSPITAL } from '@/dev-seed/ten-years/laboratories/university-hospital'
import {
  activityOn,
  type HospitalName,
  type LifeCourse,
  type Visit,
} from '@/dev-seed/ten-years/life-course'
import { findCatalogEntry } from '@/indicators/catalog-lookup'
import { parseReferenceRange } from '@/indicators/reference-ranges'
import type { LabReportMaterialData } from '@/results/lab-report-data'
import type { ReportItem } from '@/results/report-item'

export const LABORATORIES: Record<HospitalName, Laboratory> = {
  university: UNIVERSITY_HOSPITAL,
  city: CITY_HOSPITAL,
  district: DISTRICT_HOSPITAL,
}

/** Months until a test is worth doing again; those that aren't named are done at every visit. */
const MONTHS_BETWEEN: Partial<Record<PanelName, number>> = {
  lymphocytes: 11,
  clotting: 14,
  thyroid: 12,
  antibodies: 17,
}

/** The papers of all visits as the service reads them, the oldest first. */
export function makeLabReports(life: LifeCourse): LabReportMaterialData[] {
  // Shared by all hospitals, so a panel done at one isn't due again at the next. The visits have
  // to come oldest first for the intervals to be right.
  const lastDone = new Map<PanelName, number>()
  return life.visits.flatMap((visit) => {
    const { panels } = LABORATORIES[visit.hospital]
    // Only panels that this hospital offers are considered. One that it lacks stays due until a
    // visit to a hospital that has it.
    const due = (Object.keys(panels) as PanelName[]).filter((panel) =>
      isDue(panel, visit, lastDone),
    )
    for (const panel of due) lastDone.set(panel, visit.day)
    return due.map((panel) => makeReport(life, visit, panel))
  })
}

function isDue(panel: PanelName, { day, reason }: Visit, lastDone: Map<PanelName, number>) {
  // An infection gets every panel on offer, and this restarts their intervals too.
  if (reason === 'infection') return true
  if (panel === 'dailyUrine') return activityOn(day).kidney > 0.2
  const months = MONTHS_BETWEEN[panel] ?? 0
  // A panel that was never done counts as infinitely long ago and is due. Months are taken as 30
  // days, so thyroid comes back after 360.
  return day - (lastDone.get(panel) ?? -Infinity) >= months * 30
}

export function makeReport(
  life: LifeCourse,
  visit: Visit,
  panelName: PanelName,
): LabReportMaterialData {
  const laboratory = LABORATORIES[visit.hospital]
  // The panel has to be one that this hospital offers; makeLabReports sees to that, other callers
  // must do so themselves.
  const { reportType, specimen, tests } = laboratory.panels[panelName]!
  const values = specimen === 'urine' ? measureUrine(visit) : measureBlood(life, visit)
  const date = life.dateOf(visit.day)
  const id = `ten-years-${date}-${panelName}`
  // The doctor follows from the day number, so all reports of a visit bear the same name: day 40
  // among three doctors gives index 1.
  return {
    report: {
      id,
      hospitalName: laboratory.hospital,
      departmentName: laboratory.department,
      doctorName: laboratory.doctors[visit.day % laboratory.doctors.length]!,
      reportType,
      collectedAt: `${date}T00:40:00.000Z`,
      reportedAt: `${date}T07:25:00.000Z`,
      createdAt: `${date}T11:30:00.000Z`,
    },
    items: tests.map((test, index) => ({
      ...printLine(test, values, laboratory),
      id: `${id}-${index + 1}`,
      reportId: id,
      specimenHint: specimen,
    })),
  }
}

/** A line as it stands on the paper, with what the service makes of it. */
export function printLine(
  [key, name, abbreviation, unit, range, form, more = {}]: PrintedTest,
  values: LabValues,
  laboratory: Laboratory,
): Omit<ReportItem, 'id' | 'reportId'> {
  const value = values[key]
  // Stops at once when a laboratory lists a test that nobody measures, rather than printing an
  // empty line.
  if (value === undefined) throw new Error(`TEN_YEARS_VALUE_MISSING:${key}`)
  const indicator = findCatalogEntry(key)
  const { low, high } = parseReferenceRange(range)
  const line = {
    // As the stand-in service names it.
    indicatorId: indicator ? `indicator-${key}` : null,
    indicatorKey: indicator ? key : null,
    rawName: name,
    rawAbbreviation: abbreviation,
    canonicalName: indicator?.displayNameZh ?? null,
    unitRaw: unit,
    referenceRangeRaw: range,
    referenceLow: low,
    referenceHigh: high,
    verificationStatus: 'verified',
    matchConfidence: indicator ? 96 : null,
    methodRaw: more.method ?? null,
    patternRaw: more.pattern ?? null,
  }
  if (typeof value === 'string') {
    // Words have no high or low. Anything other than the expected word is marked H, and without a
    // range there is no mark.
    return { ...line, resultRaw: value, flagRaw: range && value !== range ? 'H' : null }
  }
  // A number as form means decimals; the other forms pick a step from a list of the laboratory.
  // The list for words is empty because texts have returned above.
  if (typeof form !== 'number') {
    const grades = { strip: laboratory.stripGrades, blot: laboratory.blotGrades, words: [] }
    const steps = form === 'titer' ? laboratory.titers : grades[form]
    const isPositive = form === 'titer' || value > 0
    // A grade beyond the list takes its last step, so a laboratory with fewer grades still prints
    // one: grade 4 on a list of three gives the third.
    return {
      ...line,
      resultRaw: steps[Math.min(value, steps.length - 1)]!,
      flagRaw: isPositive ? 'H' : laboratory.normalFlag,
      componentKind: form === 'titer' ? 'titer' : 'qual',
    }
  }

  const { factor = 1, least = -Infinity, most = Infinity } = more
  // Rounded before it is compared, so the flag fits what is printed: 3.504 with two decimals is
  // 3.50 and isn't above a limit of 3.5.
  const printed = (value * factor).toFixed(form)
  const number = Number(printed)
  // The limits are in the printed unit, after factor. With least 0.5 and one decimal, 0.3 prints
  // as <0.5 and has no numeric result, but its flag is still judged by 0.3.
  const isLimit = number < least || number > most
  return {
    ...line,
    resultRaw: number < least ? `<${least.toFixed(form)}` : number > most ? `>${most}` : printed,
    resultNumeric: isLimit ? null : number,
    flagRaw:
      high !== null && number > high
        ? 'H'
        : low !== null && number < low
          ? 'L'
          : laboratory.normalFlag,
  }
}

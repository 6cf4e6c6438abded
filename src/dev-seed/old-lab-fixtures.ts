import { LABORATORIES, makeReport } from '@/dev-seed/ten-years/lab-reports'
import type { PanelName } from '@/dev-seed/ten-years/laboratories/laboratory'
import {
  type HospitalName,
  type LifeCourse,
  tellLifeCourse,
} from '@/dev-seed/ten-years/life-course'
import type { LabReportMaterialData } from '@/results/lab-report-data'

/** Lab reports in the form in which an earlier version of the service read them. */
export interface OldLabFixtureSet {
  version: string
  provenance: {
    source: string
    identityStrategy: string
    cachedLegacyReports: number
    freshlyClassifiedLegacyReports: number
    ocrRerun: boolean
    permanentHoldoutOpened: boolean
    expectedAnswersIncluded: boolean
    syntheticFields: boolean
    patientFieldsIncluded: boolean
  }
  summary: {
    reportCount: number
    rowCount: number
    matchedRowCount: number
    unmatchedRowCount: number
    llmCalls: number
  }
  reports: readonly OldLabFixtureReport[]
}

export interface OldLabFixtureReport {
  /** Unique in its set. */
  id: string
  hospitalName: string | null
  reportType: string | null
  reportDate: string | null
  items: readonly OldLabFixtureRow[]
}

export interface OldLabFixtureRow {
  rawName: string
  rawAbbreviation: string | null
  resultRaw: string
  resultNumeric: number | null
  unitRaw: string | null
  referenceRangeRaw: string | null
  specimenHint: string | null
  sectionNameRaw: string | null
  methodRaw: string | null
  patternRaw: string | null
  oldIndicatorKey: string | null
  matchConfidence: number | null
  matchSource: string
}

export const OLD_LAB_SOURCE =
  'frozen structured OCR rows from dev, independent validation, and deidentified gold sets'

type Kind = readonly [HospitalName, PanelName, reportType: string, count: number]

/** How many of each kind of report there are. */
const KINDS: readonly Kind[] = [
  ['university', 'blood', 'complete_blood_count', 4],
  ['city', 'blood', 'complete_blood_count', 3],
  ['district', 'blood', 'complete_blood_count', 5],
  ['university', 'chemistry', 'biochemistry', 3],
  ['city', 'chemistry', 'biochemistry', 3],
  ['university', 'immunity', 'immunology', 5],
  ['city', 'immunity', 'immunology', 1],
  ['university', 'antibodies', 'autoantibody', 1],
  ['city', 'antibodies', 'autoantibody', 1],
  ['university', 'clotting', 'coagulation', 1],
  ['city', 'clotting', 'coagulation', 1],
  ['university', 'thyroid', 'thyroid', 1],
  ['city', 'thyroid', 'thyroid', 1],
]

/** The indicators that the earlier version of the service knew. */
const KNOWN = listKeys(`
  wbc neutrophil_pct lymphocyte_pct neutrophil_count lymphocyte_count monocyte_count rbc_blood hgb
  hematocrit mean_corpuscular_volume mean_corpuscular_hemoglobin
  mean_corpuscular_hemoglobin_concentration red_cell_distribution_width plt mean_platelet_volume
  crp alt ast ggt alp total_protein albumin total_bilirubin direct_bilirubin bun creatinine egfr
  uric_acid glucose potassium sodium calcium igg iga igm c3 c4 ch50 complement_c1q
  anti_dsdna_quantitative anti_nucleosome_antibody anti_c1q_antibody hs_crp ferritin ana ana_titer
  anti_dsdna_qualitative anti_rnp anti_sm anti_ssa ro52 anti_ssb anti_ribosomal_p
  anti_cardiolipin_igg anti_cardiolipin_igm anti_beta2gp1_igg ama_m2 pt pt_inr aptt fibrinogen
  thrombin_time d_dimer ft3 ft4 t3 t4 tsh tgab tpoab vitamin_d hba1c`)

/** Tests that it read without knowing them. What is in neither list is left out of the reports. */
const UNKNOWN = listKeys(`
  monocyte_percentage eosinophil_percentage basophil_percentage eosinophil_count platelet_crit
  platelet_distribution_width globulin ag_ratio prealbumin indirect_bilirubin bile_acids
  cystatin_c total_cholesterol triglycerides hdl ldl chloride ldh rheumatoid_factor
  antistreptolysin anti_scl70 anti_jo1 anti_centromere`)

/** Known ones whose printed names only a language model would have found. */
const GUESSED = listKeys('hgb neutrophil_pct lymphocyte_pct alt ast')

const CACHED_REPORTS = 18
const UNDATED_REPORT = 20

/**
 * Reports of the invented ten years. The provenance is that of the form which they imitate, for the seed takes
 * no other: no laboratory ever printed any of it.
 */
export function makeOldLabFixtures(): OldLabFixtureSet {
  const life = tellLifeCourse('2026-08-17')
  const papers = KINDS.flatMap((kind) => choosePapers(life, kind))
  papers.sort((one, other) => one.day - other.day)
  return {
    version: '2026-08-17-frozen-ocr-legacy-gated-30-v1',
    provenance: {
      source: OLD_LAB_SOURCE,
      identityStrategy: 'legacy_gated',
      cachedLegacyReports: CACHED_REPORTS,
      freshlyClassifiedLegacyReports: 12,
      ocrRerun: false,
      permanentHoldoutOpened: false,
      expectedAnswersIncluded: false,
      syntheticFields: false,
      patientFieldsIncluded: false,
    },
    summary: {
      reportCount: 30,
      rowCount: 522,
      matchedRowCount: 378,
      unmatchedRowCount: 144,
      llmCalls: 19,
    },
    reports: papers.map(describePaper),
  }
}

function listKeys(text: string): ReadonlySet<string> {
  return new Set(text.trim().split(/\s+/))
}

interface OldPaper {
  day: number
  reportType: string
  report: LabReportMaterialData
  /** What each line of the report measures. */
  keys: readonly string[]
}

/** Spread over the years. */
function choosePapers(life: LifeCourse, [hospital, panel, reportType, count]: Kind): OldPaper[] {
  const visits = life.visits.filter((visit) => visit.hospital === hospital)
  const keys = LABORATORIES[hospital].panels[panel]!.tests.map(([key]) => key)
  return Array.from({ length: count }, (_, index) => {
    const visit = visits[Math.floor(((index + 0.5) / count) * visits.length)]!
    return { day: visit.day, reportType, report: makeReport(life, visit, panel), keys }
  })
}

function describePaper({ reportType, report, keys }: OldPaper, index: number): OldLabFixtureReport {
  const { hospitalName = null, collectedAt, reportType: sectionNameRaw = null } = report.report
  return {
    id: `r${String(index + 1).padStart(2, '0')}`,
    hospitalName,
    reportType,
    reportDate: index === UNDATED_REPORT ? null : collectedAt!.slice(0, 10),
    items: report.items.flatMap((line, at) => {
      const key = keys[at]!
      if (!KNOWN.has(key) && !UNKNOWN.has(key)) return []
      return {
        rawName: line.rawName,
        rawAbbreviation: line.rawAbbreviation ?? null,
        resultRaw: line.resultRaw!,
        resultNumeric: line.resultNumeric ?? null,
        unitRaw: line.unitRaw ?? null,
        referenceRangeRaw: line.referenceRangeRaw ?? null,
        specimenHint: line.specimenHint ?? null,
        sectionNameRaw,
        methodRaw: line.methodRaw ?? null,
        patternRaw: line.patternRaw ?? null,
        ...describeMatch(key, index < CACHED_REPORTS),
      }
    }),
  }
}

function describeMatch(key: string, isCached: boolean) {
  if (UNKNOWN.has(key)) {
    return { oldIndicatorKey: null, matchSource: 'unmatched', matchConfidence: null }
  }
  if (isCached)
    return { oldIndicatorKey: key, matchSource: 'history_cache', matchConfidence: 127.5 }
  return GUESSED.has(key)
    ? { oldIndicatorKey: key, matchSource: 'fallback_llm', matchConfidence: 95 }
    : { oldIndicatorKey: key, matchSource: 'deterministic', matchConfidence: 130 }
}

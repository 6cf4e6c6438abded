import { type Panel, PANELS, type Paper, PAPERS } from '@/dev-seed/old-lab-papers'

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

const CACHED_REPORTS = 18

/**
 * All of it is made up: hospitals, dates and results. The provenance is that of the form which it imitates, for
 * the seed takes no other.
 */
export const OLD_LAB_FIXTURES: OldLabFixtureSet = {
  version: '2026-08-17-frozen-ocr-legacy-gated-30-v1',
  provenance: {
    source:
      'frozen structured OCR rows from dev, independent validation, and deidentified gold sets',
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
  reports: PAPERS.map((paper, index) => readPaper(paper, index < CACHED_REPORTS)),
}

function readPaper({ id, reportDate, panel, results }: Paper, isCached: boolean) {
  const { hospitalName, reportType, specimenHint, sectionNameRaw, lines }: Panel = PANELS[panel]
  const items = lines.map(([name, abbreviation, unit, range, key, more = {}], index) => {
    const resultRaw = results[index]!
    return {
      rawName: name,
      rawAbbreviation: abbreviation,
      resultRaw,
      resultNumeric: /^[\d.]+$/.test(resultRaw) ? Number(resultRaw) : null,
      unitRaw: unit,
      referenceRangeRaw: range,
      specimenHint,
      sectionNameRaw,
      methodRaw: more.method ?? null,
      patternRaw: more.pattern ?? null,
      oldIndicatorKey: key,
      ...describeMatch(key, isCached, more.isGuessed),
    }
  })
  return { id, hospitalName, reportType, reportDate, items }
}

function describeMatch(key: string | null, isCached: boolean, isGuessed = false) {
  if (!key) return { matchSource: 'unmatched', matchConfidence: null }
  if (isCached) return { matchSource: 'history_cache', matchConfidence: 127.5 }
  if (isGuessed) return { matchSource: 'fallback_llm', matchConfidence: 95 }
  return { matchSource: 'deterministic', matchConfidence: 130 }
}

import type { UnitConversionRule } from '@/indicators/built-in-unit-conversions'

/**
 * The indicator that a line was matched to, as the service or an earlier version of the app described it;
 * so texts are open, and any member may be missing.
 */
export interface EmbeddedIndicator {
  key?: string | null
  displayNameZh?: string | null
  displayNameEn?: string | null
  abbreviation?: string | null
  canonicalUnit?: string | null
  displayCategory?: string | null
  trendable?: boolean | null
  valueType?: string | null
  projectKey?: string | null
  trendRole?: string | null
  unitConversions?: readonly (Omit<UnitConversionRule, 'indicatorId'> & { indicatorId?: string })[]
}

export type TrendAssignmentMode = 'automatic' | 'existing' | 'new'

/** What the person decided about a line's indicator, beside the reasons that the service gives. */
export const USER_SELECTED = '[user_selected]'
export const USER_UNTRACKED = '[user_untracked]'
export const USER_RAW_TEXT = '[user_raw_text]'

/** One recognised result line of a report, as it is reviewed. A missing member means the same as null. */
export interface ReportItem {
  /** The service's id of the line, or "client:<uuid>" for a line that the person added. */
  id: string
  reportId: string
  indicatorId?: string | null
  indicatorKey?: string | null
  rawName: string
  rawAbbreviation?: string | null
  canonicalName?: string | null
  resultRaw?: string | null
  resultNumeric?: number | null
  unitRaw?: string | null
  referenceRangeRaw?: string | null
  referenceLow?: number | null
  referenceHigh?: number | null
  flagRaw?: string | null
  verificationStatus: string
  matchConfidence?: number | null
  specimenHint?: string | null
  sectionNameRaw?: string | null
  methodRaw?: string | null
  patternRaw?: string | null
  /** Shared by all lines that were split from one printed block, whose text is `sourceTextRaw`. */
  sourceBlockKey?: string | null
  sourceTextRaw?: string | null
  componentKind?: 'quant' | 'qual' | 'titer' | 'text' | null
  componentIndex?: number | null
  componentSource?: 'llm' | 'user' | 'deterministic' | null
  componentConfidence?: number | null
  indicatorProjectKey?: string | null
  matchReason?: string | null
  /** False keeps the line off the built-in indicator's trend. */
  isPreferredForCoreTrend?: boolean | null
  trendAssignmentMode?: TrendAssignmentMode | null
  trendTargetGroupId?: string | null
  trendTargetMetricId?: string | null
  trendTargetStableKey?: string | null
  trendNewMetricName?: string | null
  trendSuggestionMetricId?: string | null
  trendSuggestionSource?: 'llm' | null
  trendSuggestionConfidence?: number | null
  trendProjectSuggestionGroupId?: string | null
  trendProjectSuggestionClusterKey?: string | null
  trendProjectSuggestionSource?: string | null
  trendProjectSuggestionConfidence?: number | null
  indicator?: EmbeddedIndicator | null
}

/** What a line says was measured. A number from one side beside the unit of another would be a wrong result. */
export const ITEM_VALUE_FIELDS = [
  'resultRaw',
  'resultNumeric',
  'unitRaw',
  'referenceRangeRaw',
  'referenceLow',
  'referenceHigh',
  'flagRaw',
] as const satisfies readonly (keyof ReportItem)[]

export type ReportItemValue = Required<Pick<ReportItem, (typeof ITEM_VALUE_FIELDS)[number]>>

export function reportItemValue(item: ReportItem) {
  const members = ITEM_VALUE_FIELDS.map((field) => [field, item[field] ?? null])
  return Object.fromEntries(members) as ReportItemValue
}

/** False where the person wants the line on no built-in indicator's trend, whatever it was matched to. */
export function isTracked({ matchReason }: Pick<ReportItem, 'matchReason'>) {
  return matchReason !== USER_UNTRACKED && matchReason !== USER_RAW_TEXT
}

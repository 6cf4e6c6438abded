import type { AiRange, ExportRange } from '@/export/export-ranges'
import type { LabCategory } from '@/indicators/indicator-boards'

/** What the person wants in their report. */
export interface ExportOptions {
  range: ExportRange
  includesPersonalInfo: boolean
  includesLabMatrix: boolean
  includesTrends: boolean
  /** In the order in which they were chosen. */
  trendCategories: readonly LabCategory[]
  /** Whose units and ranges the charts prefer; the usual ones where none is named. */
  standardHospital: string | null
  includesAiSummary: boolean
  aiRange: AiRange
  includesQuestions: boolean
  focus: readonly string[]
  focusText: string
}

export const DEFAULT_EXPORT_OPTIONS: ExportOptions = {
  range: '3m',
  includesPersonalInfo: true,
  includesLabMatrix: true,
  includesTrends: false,
  trendCategories: [],
  standardHospital: null,
  includesAiSummary: false,
  aiRange: '3m',
  includesQuestions: false,
  focus: [],
  focusText: '',
}

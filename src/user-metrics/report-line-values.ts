import { normalizeUserMetricText } from '@/indicators/user-metric-text'
import type { ValueKind } from '@/indicators/value-kinds'
import type { ReportItem } from '@/results/report-item'

/** What a result is compared as: its kind, and the scale of one that is not a number. */
export interface ValueContext {
  valueKind: ValueKind
  statusScale: 'qualitative_6' | 'titer' | 'categorical' | null
}

const NUMBER: ValueContext = { valueKind: 'numeric', statusScale: null }
const GRADE: ValueContext = { valueKind: 'ordinal', statusScale: 'qualitative_6' }
const TITER: ValueContext = { valueKind: 'categorical', statusScale: 'titer' }
const DESCRIPTION: ValueContext = { valueKind: 'categorical', statusScale: 'categorical' }
const TEXT: ValueContext = { valueKind: 'text', statusScale: null }

const CONTEXT_OF_INDICATOR_TYPE = new Map([
  ['numeric', NUMBER],
  ['qualitative', GRADE],
  ['titer', TITER],
])

/** The words that make a result a grade here; saving a report and drawing a trend each read their own list. */
const GRADE_WORDS = new Set(
  (
    '阴性 阴 - negative neg normal 正常 未检出 ± +/- +- trace 微量 弱阳性 可疑 ' +
    '+ 1+ 2+ 3+ 4+ ++ +++ ++++ 阳性 positive pos'
  ).split(' '),
)

export function reportItemValueContext(item: ReportItem): ValueContext {
  const ofIndicator = CONTEXT_OF_INDICATOR_TYPE.get(item.indicator?.valueType ?? '')
  if (ofIndicator) return ofIndicator

  const result = item.resultRaw?.trim() ?? ''
  if (/^\d+(\.\d+)?\s*:\s*\d+(\.\d+)?$/.test(result)) return TITER
  if (GRADE_WORDS.has(normalizeUserMetricText(result).replace(/[−—–]/g, '-'))) return GRADE
  if (Number.isFinite(item.resultNumeric)) return NUMBER
  const isDescribed = /颜色|color|外观|appearance|浊度|核型|pattern/
  return result && isDescribed.test(normalizeUserMetricText(item.rawName)) ? DESCRIPTION : TEXT
}

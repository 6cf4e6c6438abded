import type { TrendQualitative, TrendResultType } from '@/trends/trend-records'

export { parseTiterResult as parseTrendTiter } from '@/indicators/titers'

export const TREND_RESULT_TYPE_ORDER: readonly TrendResultType[] = [
  'quant',
  'titer',
  'qual',
  'history',
]

export function compareTrendResultTypes(a: TrendResultType, b: TrendResultType) {
  return TREND_RESULT_TYPE_ORDER.indexOf(a) - TREND_RESULT_TYPE_ORDER.indexOf(b)
}

// Reports and saved lines are read with grade words of their own: what counts there decides where a result
// is stored, and here only how it is drawn.
const NEGATIVE = /^(?:阴性(?:\(-\))?|阴|-|neg(?:ative)?|normal|未检出|notdetected)$/
const TRACE = /^(?:±|\+\/?-|trace|微量|弱阳性|可疑)$/
const POSITIVE = /^(?:阳性|pos(?:itive)?)$/
const PLUS_SIGNS = /^(?:阳性\()?(\+{1,12})\)?$/
const PLUS_COUNT = /^(?:(?:positive_)?([1-9]|1[0-2])\+?|阳性\(([1-9]|1[0-2])\+\))$/

/** Reads a grade such as "阴性", "±" or "++". */
export function parseTrendQualitative(text: string | null | undefined): TrendQualitative | null {
  const word = (text ?? '')
    .normalize('NFKC')
    .toLowerCase()
    .replace(/\s+/g, '')
    .replace(/[–—−]/g, '-')
  if (NEGATIVE.test(word)) return { key: 'negative', grade: 0, symbol: '-', label: '阴性' }
  if (TRACE.test(word)) return { key: 'trace', grade: 1, symbol: '±', label: '可疑 / ±' }
  const pluses = countPluses(word)
  if (!pluses) return null
  const symbol = pluses <= 3 ? '+'.repeat(pluses) : `${pluses}+`
  return { key: `positive_${pluses}`, grade: pluses + 1, symbol, label: `阳性 ${symbol}` }
}

function countPluses(word: string) {
  if (POSITIVE.test(word)) return 1
  const signs = PLUS_SIGNS.exec(word)?.[1]
  if (signs) return signs.length
  const [, plain, inBrackets] = PLUS_COUNT.exec(word) ?? []
  return Number(plain ?? inBrackets ?? 0)
}

export function qualitativeTrendSymbol(text: string | null | undefined) {
  return parseTrendQualitative(text)?.symbol ?? null
}

/** A lone dash may stand for "negative" or for "not measured", so the person is told that it is unclear. */
export function formatTextResultValue(text: string | null | undefined) {
  const result = text?.trim()
  if (!result) return '—'
  return /^[-\u2010-\u2014−﹣－]$/.test(result) ? `未明确（原文：${result}）` : result
}

/** The rung of a ladder of dilutions that is nearest to a titer, each being a multiple of the one before. */
export function titerLadderIndex(denominator: number, ladder: readonly number[]) {
  if (!Number.isFinite(denominator) || denominator <= 0) return null
  const distances = ladder.map((rung) => Math.abs(Math.log(denominator / rung)))
  const nearest = distances.indexOf(Math.min(...distances))
  return nearest < 0 ? null : nearest
}

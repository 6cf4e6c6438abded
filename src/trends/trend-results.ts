import { readGrade } from '@/indicators/printed-grades'
import { isSingleDashResult } from '@/indicators/value-classification'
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

/** Reads a grade such as "阴性", "±" or "++", and as what it was stored: "positive_2". */
export function parseTrendQualitative(text: string | null | undefined): TrendQualitative | null {
  const grade = readGrade(text) ?? readBareGrade(text?.trim() ?? '')
  if (grade === null) return null
  if (grade === 0) return { key: 'negative', grade, symbol: '-', label: '阴性' }
  if (grade === 1) return { key: 'trace', grade, symbol: '±', label: '可疑 / ±' }
  const pluses = grade - 1
  const symbol = pluses <= 3 ? '+'.repeat(pluses) : `${pluses}+`
  return { key: `positive_${pluses}`, grade, symbol, label: `阳性 ${symbol}` }
}

/** Among graded results a lone dash is negative, and a number stands for as many pluses. */
function readBareGrade(text: string) {
  if (isSingleDashResult(text)) return 0
  const [, pluses] = /^(?:positive_)?([1-9]|1[0-2])$/.exec(text) ?? []
  return pluses ? Number(pluses) + 1 : null
}

export function qualitativeTrendSymbol(text: string | null | undefined) {
  return parseTrendQualitative(text)?.symbol ?? null
}

/** The rung of a ladder of dilutions that is nearest to a titer, each being a multiple of the one before. */
export function titerLadderIndex(denominator: number, ladder: readonly number[]) {
  if (!Number.isFinite(denominator) || denominator <= 0) return null
  const distances = ladder.map((rung) => Math.abs(Math.log(denominator / rung)))
  const nearest = distances.indexOf(Math.min(...distances))
  return nearest < 0 ? null : nearest
}

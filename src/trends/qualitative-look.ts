import { parseTrendQualitative } from '@/trends/trend-results'
import { deriveQualitativeScale } from '@/trends/trend-tracks'
import { C } from '@/ui/colours'
import { mix } from '@/ui/mix-colours'

type RawResult = string | null | undefined

export interface QualitativeVisual {
  /** Null for a text that is no grade. */
  grade: number | null
  fill: string
  text: string
  opacity: number
  symbol: string
}

export function qualitativeRawValue({
  resultRaw,
  ordinalValue,
  categoryValue,
}: {
  resultRaw?: RawResult
  ordinalValue?: RawResult
  categoryValue?: RawResult
}): string | null {
  return resultRaw ?? ordinalValue ?? categoryValue ?? null
}

/** 0 for a negative, 1 for a trace, one more for each plus. */
export function qualitativeGrade(result: RawResult): number | null {
  return parseTrendQualitative(result)?.grade ?? null
}

export function qualitativeDisplayValue(result: RawResult, fallback = '—'): string {
  return parseTrendQualitative(result)?.symbol ?? result?.trim() ?? fallback
}

/** The grades that the results are drawn on. */
export function qualitativeScaleForRawValues(results: readonly RawResult[]): number[] {
  return deriveQualitativeScale(
    results.map((resultRaw = null) => ({ resultRaw, ordinalValue: null, categoryValue: null })),
  )
}

/** The worse the result within its scale, the deeper its colour. */
export function qualitativeVisual(
  result: RawResult,
  scale: readonly number[] = [],
  isEmphasized = false,
): QualitativeVisual {
  const opacity = isEmphasized ? 1 : 0.72
  const parsed = parseTrendQualitative(result)
  if (!parsed)
    return {
      grade: null,
      fill: C.paperWarm,
      text: C.inkMute,
      opacity,
      symbol: result?.trim() || '—',
    }
  const { grade, symbol } = parsed
  if (grade === 0) return { grade, fill: C.sageMid, text: C.sageDeep, opacity, symbol }

  const grades = [...new Set([...(scale.length > 0 ? scale : [0]), grade])].sort((a, b) => a - b)
  const rank = Math.max(1, grades.indexOf(grade))
  const share = Math.min(1, (rank - 1) / Math.max(1, grades.length - 2))
  return {
    grade,
    fill: mix(C.coralTrace, C.coralDeep, share),
    text: C.coralGradeText,
    opacity,
    symbol,
  }
}

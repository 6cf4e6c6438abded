import type { IndicatorEducationEntry } from '@/education/education-entry'

/** What a person's own results say about where the explanation should begin. */
export interface ObservationState {
  count: number
  /** The latest result lies beside the range of its own report. */
  outsideReportRange?: boolean
  /** So many of the newest results lie on the same side of their ranges, or all within. */
  sameDirectionStreak?: number
}

/** What stands right after the first sentences: nothing special, what moves the value, or what it moves with. */
export function leadBlock(
  education: IndicatorEducationEntry,
  observation?: ObservationState,
): 'first' | 'influences' | 'together' {
  if (!observation || observation.count <= 1) return 'first'
  if (observation.outsideReportRange && education.commonInfluences.length > 0) return 'influences'
  const isSteady = (observation.sameDirectionStreak ?? 0) >= 2
  return isSteady && education.readTogether ? 'together' : 'first'
}

import type { ObservationState } from '@/education/lead-block'
import type { ObsSummary } from '@/results/observation-records'

type Judged = Pick<
  ObsSummary,
  'normalizedValue' | 'normalizedReferenceLow' | 'normalizedReferenceHigh'
>

function positionOf(observation: Judged) {
  const {
    normalizedValue: value,
    normalizedReferenceLow: low,
    normalizedReferenceHigh: high,
  } = observation
  if (value === null || low === null || high === null) return null
  return value > high ? 'above' : value < low ? 'below' : 'within'
}

/** Where the newest results lie, each by the range of its own report; the oldest comes first. */
export function computeObservationState(observations: readonly Judged[]): ObservationState {
  const latest = observations.at(-1)
  if (!latest) return { count: 0 }
  const position = positionOf(latest)
  const lastOther = observations.findLastIndex((other) => positionOf(other) !== position)
  return {
    count: observations.length,
    outsideReportRange: position === 'above' || position === 'below',
    sameDirectionStreak: position ? observations.length - 1 - lastOther : undefined,
  }
}

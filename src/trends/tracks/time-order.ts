import { timeValue } from '@/trends/point-texts'
import type { TrendPoint } from '@/trends/trend-records'

/** Values of one moment keep their order. */
export function newestFirst(points: readonly TrendPoint[]) {
  return sortByTime(points, -1)
}

export function oldestFirst(points: readonly TrendPoint[]) {
  return sortByTime(points, 1)
}

function sortByTime(points: readonly TrendPoint[], direction: 1 | -1) {
  return points
    .map((point) => ({ point, time: timeValue(point.observedAt) }))
    .sort((a, b) => direction * (a.time - b.time))
    .map(({ point }) => point)
}

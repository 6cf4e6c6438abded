import { timeValue } from '@/trends/point-texts'
import type { TrendPoint } from '@/trends/trend-records'

export function newestFirst(points: readonly TrendPoint[]) {
  return oldestFirst(points).reverse()
}

/** Values of one moment keep their order. */
export function oldestFirst(points: readonly TrendPoint[]) {
  return points
    .map((point) => ({ point, time: timeValue(point.observedAt) }))
    .sort((a, b) => a.time - b.time)
    .map(({ point }) => point)
}

import { timeValue } from '@/trends/point-texts'
import type { TrendPoint } from '@/trends/trend-records'
import { pickYears } from '@/trends/year-labels'

/** A span of time, in milliseconds. */
export interface TimeDomain {
  min: number
  max: number
}

export const CHART_WIDTH = 322
/** What a chart leaves free around its plot. */
export const MARGIN = { left: 34, right: 22, top: 18, bottom: 18 } as const
/** Between the years of an axis, so that none runs into the next. */
const YEAR_WIDTH = 26

/** Whether a value can stand on a line through time. One without a readable date is only listed. */
export const isDated = ({ observedAt }: TrendPoint) => timeValue(observedAt) !== 0

export function trendTimeDomain(points: readonly TrendPoint[]): TimeDomain {
  const times = points.filter(isDated).map(({ observedAt }) => timeValue(observedAt))
  if (times.length === 0) return { min: 0, max: 0 }
  return {
    min: times.reduce((a, b) => Math.min(a, b)),
    max: times.reduce((a, b) => Math.max(a, b)),
  }
}

export function xForTime(time: number, { min, max }: TimeDomain, width = CHART_WIDTH) {
  if (max <= min) return width / 2
  return MARGIN.left + ((time - min) / (max - min)) * (width - MARGIN.left - MARGIN.right)
}

/** The beginning of the span and of each year in it. A year is written only where it has room. */
export function findYearTicks(domain: TimeDomain, width: number) {
  const firstYear = new Date(domain.min).getFullYear()
  const lastYear = new Date(domain.max).getFullYear()
  const ticks = [{ year: firstYear, x: xForTime(domain.min, domain, width) }]
  for (let year = firstYear + 1; year <= lastYear; year += 1)
    ticks.push({ year, x: xForTime(new Date(year, 0, 1).getTime(), domain, width) })
  const labelled = pickYears(
    ticks.map(({ year, x }) => ({ year, left: x })),
    YEAR_WIDTH,
  )
  return ticks.map((tick) => ({ ...tick, isLabelled: labelled.has(tick.year) }))
}

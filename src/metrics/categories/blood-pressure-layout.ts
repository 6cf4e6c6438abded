import { observationDisplayDateKey } from '@/results/observation-dates'
import type { ChartObservation } from '@/trends/chart-observation'

/** In mmHg; a value on its target is not high. */
export const BP_SYSTOLIC_TARGET = 130
export const BP_DIASTOLIC_TARGET = 80
export const BP_CHART_PADDING = { top: 16, right: 16, bottom: 56, left: 44 } as const

/** Dates closer together than this would be written over each other. */
const LEAST_DATE_GAP = 14

export interface BloodPressurePoint {
  id: string
  x: number
  y: number
  verified: boolean
}

/** Where everything stands in a drawing of this size; null without any value. */
export function layOutBloodPressure(
  sbpObs: readonly ChartObservation[],
  dbpObs: readonly ChartObservation[],
  width: number,
  height: number,
) {
  const [systolic, diastolic] = [toPoints(sbpObs), toPoints(dbpObs)]
  const all = [...systolic, ...diastolic]
  if (all.length === 0) return null

  const times = all.map(({ ts }) => ts).sort((a, b) => a - b)
  const [first, span] = [times[0]!, times.at(-1)! - times[0]!]
  const { top, right, bottom, left } = BP_CHART_PADDING
  const plotWidth = width - left - right
  const plotHeight = height - top - bottom
  const xOf = (ts: number) => left + (span > 0 ? (ts - first) / span : 0.5) * plotWidth

  const values = [...all.map(({ v }) => v), BP_SYSTOLIC_TARGET, BP_DIASTOLIC_TARGET]
  const lowest = 0.92 * values.reduce((a, b) => Math.min(a, b))
  const highest = 1.08 * values.reduce((a, b) => Math.max(a, b))
  const yOf = (v: number) => top + (1 - (v - lowest) / (highest - lowest)) * plotHeight

  const place = (points: readonly Pressure[]): BloodPressurePoint[] =>
    points.map(({ id, ts, v, verified }) => ({ id, x: xOf(ts), y: yOf(v), verified }))
  return {
    systolic: place(systolic),
    diastolic: place(diastolic),
    yOf,
    levels: [lowest, (lowest + highest) / 2, highest],
    dates: spaceDates(all.map(({ ts, month }) => ({ x: xOf(ts), text: month }))),
  }
}

type Pressure = ReturnType<typeof toPoints>[number]

function toPoints(observations: readonly ChartObservation[]) {
  return observations
    .flatMap(({ id, observedAt, sourceKind, normalizedValue: v = null, verificationStatus }) => {
      const ts = Date.parse(observedAt)
      if (v === null || Number.isNaN(ts)) return []
      const [year, month] = observationDisplayDateKey(observedAt, sourceKind)!.split('-')
      return [
        {
          id,
          v,
          ts,
          month: `${year!.slice(-2)}/${month}`,
          verified: verificationStatus === 'verified',
        },
      ]
    })
    .sort((a, b) => a.ts - b.ts)
}

/** From the newest back, since that is the one to be read first. */
function spaceDates(dates: { x: number; text: string }[]) {
  const kept: typeof dates = []
  for (const date of dates.sort((a, b) => b.x - a.x)) {
    if (kept.length === 0 || kept.at(-1)!.x - date.x >= LEAST_DATE_GAP) kept.push(date)
  }
  return kept
}

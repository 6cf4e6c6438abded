import { Fragment } from 'react'
import { StyleSheet, View } from 'react-native'
import Svg, { Circle, Line, Polyline, Text as SvgText } from 'react-native-svg'
import { type BodyWeightUnit, bodyWeightUnitSymbol, weightFromKg } from '@/body-signals/body-weight'
import {
  AXIS_NUMBER,
  CHART_GRID_COLOR,
  ChartEnds,
  EmptyChart,
  entryWhen,
  formatNumber,
  ReadOut,
  VALUE_LABEL,
} from '@/body-signals/charts/chart-pieces'
import { numericValuesByDate, trailingBodySignalDates } from '@/body-signals/date-buckets'
import type { BodySignalEntry } from '@/body-signals/signal-entries'
import { estimateTextWidth } from '@/ui/fitting-text'
import { t } from '@/ui/locale'
import { C } from '@/ui/tokens'

const DAYS = 30
const HEIGHT = 98
const PLOT = { left: 34, right: 6, top: 14, height: 66 }

interface WeightTrendProps {
  /** Of the weight only, by date. */
  entries: readonly BodySignalEntry[]
  width: number
  today: string
  unit: BodyWeightUnit
}

/** A month of the weight as a line. */
export function WeightTrend({ entries, width, today, unit }: WeightTrendProps) {
  const kilograms = numericValuesByDate(entries, 'weight')
  const points = trailingBodySignalDates(today, DAYS).flatMap((date, day) => {
    const weight = kilograms.get(date)
    return weight === undefined ? [] : [{ date, day, weight: weightFromKg(weight, unit) }]
  })
  const [first, latest] = [points[0], points.at(-1)]
  if (!first || !latest) return <EmptyChart />

  const grid = weightGrid(
    points.map(({ weight }) => weight),
    unit,
  )
  const top = grid[0] + 0.2
  const bottom = Math.max(0, grid[2] - 0.2)
  const yOf = (weight: number) =>
    PLOT.top + ((top - weight) / Math.max(0.1, top - bottom)) * PLOT.height
  const right = width - PLOT.right
  const xOf = (day: number) => PLOT.left + ((right - PLOT.left) * day) / (DAYS - 1)
  const line = points.map(({ day, weight }): Place => [xOf(day), yOf(weight)])
  const firstText = formatNumber(first.weight)
  const latestText = formatNumber(latest.weight)
  const widthOf = (text: string) => estimateTextWidth(text) * VALUE_LABEL.fontSize
  const firstX = Math.min(xOf(first.day), right - widthOf(firstText))
  const entry = entries.findLast(({ date }) => date === latest.date)
  return (
    <View>
      <ReadOut
        value={latestText}
        unit={bodyWeightUnitSymbol(unit)}
        chip={
          points.length > 1 &&
          t('timeline.weightChange', { value: formatChange(latest.weight - first.weight) })
        }
        when={entry && entryWhen(entry, today)}
      />
      <Svg width={width} height={HEIGHT} aria-hidden>
        {grid.map((weight) => (
          <Fragment key={weight}>
            <Line x1={30} x2={right} y1={yOf(weight)} y2={yOf(weight)} stroke={CHART_GRID_COLOR} />
            <SvgText x={24} y={yOf(weight) + 3} {...AXIS_NUMBER}>
              {formatNumber(weight)}
            </SvgText>
          </Fragment>
        ))}
        <Polyline
          points={line.join(' ')}
          fill="none"
          stroke={C.sage}
          strokeWidth={2}
          strokeLinecap="round"
          strokeLinejoin="round"
        />
        <Circle
          cx={xOf(latest.day)}
          cy={yOf(latest.weight)}
          r={4.2}
          fill={C.paper}
          stroke={C.sage}
          strokeWidth={2.2}
        />
        {points.length > 1 && (
          <SvgText
            x={firstX}
            y={placeEndLabel(line, line[0]!, [firstX, firstX + widthOf(firstText)], 'above')}
            {...VALUE_LABEL}
          >
            {firstText}
          </SvgText>
        )}
        <SvgText
          x={right}
          y={placeEndLabel(line, line.at(-1)!, [right - widthOf(latestText), right], 'below')}
          {...VALUE_LABEL}
          textAnchor="end"
        >
          {latestText}
        </SvgText>
      </Svg>
      <View style={styles.ends}>
        <ChartEnds start={t('timeline.weight30DaysAgo')} end={t('common.today')} />
      </View>
    </View>
  )
}

/** Three round weights, from the highest: two of them hold all points between them. */
export function weightGrid(
  weights: readonly number[],
  unit: BodyWeightUnit,
): [number, number, number] {
  const step = unit === 'kg' ? 0.5 : 1
  const top = Math.ceil(Math.max(...weights) / step) * step
  const bottom = Math.floor(Math.min(...weights) / step) * step
  const between = Math.round((top + bottom) / 2 / step) * step
  const middle = between === top ? top - step : between
  return [top, middle, Math.min(bottom, middle - step)]
}

type Place = readonly [x: number, y: number]

/** So much may the line rise or fall beside a label without touching it. */
const LABEL_GAP = 5

/**
 * The baseline of the label at an end of the line: on the side asked for, or on the other one where the line would
 * run through it.
 */
export function placeEndLabel(
  line: readonly Place[],
  [, endY]: Place,
  [from, to]: readonly [from: number, to: number],
  wanted: 'above' | 'below',
): number {
  const beside = line.flatMap(([x, y], index) => {
    const [nextX, nextY] = line[index + 1] ?? [x, y]
    const crossings = [from, to].filter((border) => x < border && border < nextX)
    const within = from <= x && x <= to ? [y] : []
    return [...within, ...crossings.map((at) => y + ((nextY - y) * (at - x)) / (nextX - x))]
  })
  const highest = Math.min(endY, ...beside)
  const lowest = Math.max(endY, ...beside)
  const [rise, fall] = [endY - highest, lowest - endY]
  const isAbove =
    wanted === 'above' ? rise <= Math.max(LABEL_GAP, fall) : fall > Math.max(LABEL_GAP, rise)
  return isAbove ? Math.max(11, highest - 8) : Math.min(95, lowest + 16)
}

function formatChange(change: number) {
  const size = formatNumber(Math.abs(change))
  if (size === '0') return size
  return change > 0 ? `+${size}` : `−${size}`
}

const styles = StyleSheet.create({ ends: { marginLeft: 30 } })

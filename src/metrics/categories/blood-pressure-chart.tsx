import { Fragment, type ReactNode, useMemo } from 'react'
import { StyleSheet, View } from 'react-native'
import Svg, { Circle, Line, Text as SvgText } from 'react-native-svg'
import {
  BP_CHART_PADDING as PADDING,
  BP_DIASTOLIC_TARGET,
  BP_SYSTOLIC_TARGET,
  type BloodPressurePoint,
  layOutBloodPressure,
} from '@/metrics/categories/blood-pressure-layout'
import type { ChartObservation } from '@/trends/chart-observation'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

const SERIES = [
  { name: 'systolic', label: '收缩压（高压）', color: C.coral, target: BP_SYSTOLIC_TARGET },
  { name: 'diastolic', label: '舒张压（低压）', color: C.amber, target: BP_DIASTOLIC_TARGET },
] as const
const GREY = '#9ca3af'
/** A slanting date reaches so far below its end. */
const DATE_ROOM = 24

interface BloodPressureChartProps {
  /** Oldest first, as the diastolic ones. */
  sbpObs: readonly ChartObservation[]
  dbpObs: readonly ChartObservation[]
  width?: number
  height?: number
  /** Stand behind the names of the two. */
  accessories?: Partial<Record<(typeof SERIES)[number]['name'], ReactNode>>
}

/** Both pressures over time, against their targets. */
export function BloodPressureChart({
  sbpObs,
  dbpObs,
  width = 320,
  height = 180,
  accessories,
}: BloodPressureChartProps) {
  const layout = useMemo(
    () => layOutBloodPressure(sbpObs, dbpObs, width, height),
    [sbpObs, dbpObs, width, height],
  )
  if (!layout) {
    return (
      <View style={[styles.empty, { width, height }]}>
        <Text style={styles.legendText}>暂无数值数据</Text>
      </View>
    )
  }
  const right = width - PADDING.right
  return (
    <View>
      <Svg width={width} height={height}>
        {layout.levels.map((level) => (
          <SvgText
            key={level}
            x={PADDING.left - 4}
            y={layout.yOf(level) + 4}
            fontSize={9}
            textAnchor="end"
            fill={GREY}
          >
            {Math.round(level)}
          </SvgText>
        ))}
        {SERIES.map(({ target, color }) => (
          <Fragment key={target}>
            <Line
              x1={PADDING.left}
              x2={right}
              y1={layout.yOf(target)}
              y2={layout.yOf(target)}
              stroke={color}
              strokeWidth={1}
              strokeDasharray="4,3"
              opacity={0.5}
            />
            <SvgText
              x={right - 2}
              y={layout.yOf(target) - 3}
              fontSize={8}
              textAnchor="end"
              fill={color}
              opacity={0.7}
            >
              {target}
            </SvgText>
          </Fragment>
        ))}
        {SERIES.map(({ name, color }) => (
          <PressureLine key={name} points={layout[name]} color={color} />
        ))}
        {layout.dates.map(({ x, text }) => (
          <SvgText
            key={x}
            x={x}
            y={height - DATE_ROOM}
            fontSize={9}
            textAnchor="end"
            fill={GREY}
            transform={`rotate(-45 ${x} ${height - DATE_ROOM})`}
          >
            {text}
          </SvgText>
        ))}
      </Svg>
      <View style={styles.legend}>
        {SERIES.map(({ name, label, color }) => (
          <View key={name} style={styles.legendItem}>
            <View style={[styles.dot, { backgroundColor: color }]} />
            <Text style={styles.legendText}>{label}</Text>
            {accessories?.[name]}
          </View>
        ))}
        <Text style={[styles.legendText, styles.legendEnd]}>mmHg · 虚线为目标值</Text>
      </View>
    </View>
  )
}

function PressureLine({ points, color }: { points: readonly BloodPressurePoint[]; color: string }) {
  return (
    <>
      {points.slice(1).map((point, index) => {
        const last = points[index]!
        return (
          <Line
            key={point.id}
            x1={last.x}
            y1={last.y}
            x2={point.x}
            y2={point.y}
            stroke={color}
            strokeWidth={2}
            strokeLinecap="round"
            strokeDasharray={last.verified && point.verified ? undefined : '4,3'}
          />
        )
      })}
      {points.map(({ id, x, y, verified }) => (
        <Circle
          key={id}
          cx={x}
          cy={y}
          r={4}
          fill={verified ? color : C.paper}
          stroke={verified ? C.paper : color}
          strokeWidth={verified ? 1.5 : 2}
        />
      ))}
    </>
  )
}

const styles = StyleSheet.create({
  empty: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: L.radius.control,
    backgroundColor: C.paperWarm,
  },
  legend: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: L.space.md },
  legendItem: { flexDirection: 'row', alignItems: 'center', gap: L.space.xs },
  legendEnd: { marginLeft: 'auto' },
  legendText: { ...T.compactBody, color: C.inkSoft },
  dot: { width: 8, height: 8, borderRadius: 4 },
})

import { StyleSheet, View } from 'react-native'
import { formatPlainNumber } from '@/indicators/number-text'
import { numericPointValue, numericStatusColor } from '@/trends/point-texts'
import type { TrendPoint } from '@/trends/trend-records'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

/** Where a single value lies beside its range; nothing for a range with one end. */
export function RangeGauge({ point }: { point: TrendPoint }) {
  const gauge = layOutGauge(point)
  if (!gauge) return null
  const { value, bottom, top, band, marker } = gauge
  const spoken = [bottom, top, value].map(formatPlainNumber)
  return (
    <View
      accessible
      role="img"
      aria-label={`参考标尺，${spoken[0]}到${spoken[1]}，本次${spoken[2]}`}
      style={styles.gauge}
    >
      <View style={styles.bar}>
        <View style={[styles.band, { left: `${band.from}%`, width: `${band.to - band.from}%` }]} />
        <View
          style={[
            styles.marker,
            { left: `${marker}%`, backgroundColor: numericStatusColor(point) },
          ]}
        />
      </View>
      <View style={styles.ends}>
        {[bottom, top].map((end, index) => (
          <Text key={index} style={styles.end}>
            {formatPlainNumber(Number(end.toPrecision(3)))}
          </Text>
        ))}
      </View>
    </View>
  )
}

/** Positions in percent of the bar. */
export function layOutGauge(point: TrendPoint) {
  const { referenceLow: low, referenceHigh: high } = point
  const value = numericPointValue(point)
  if (value === null || low === null || high === null || high <= low) return null
  const bottom = Math.min(low, value) - 0.2 * (high - low)
  const top = Math.max(high, value) + 0.2 * (high - low)
  const positionOf = (place: number) =>
    Math.min(96, Math.max(4, ((place - bottom) / (top - bottom)) * 100))
  const band = { from: positionOf(low), to: positionOf(high) }
  return { value, bottom, top, band, marker: positionOf(value) }
}

const BAR_HEIGHT = 7
const MARKER_SIZE = 13

const styles = StyleSheet.create({
  gauge: { gap: 8, paddingVertical: L.space.xs },
  bar: { height: BAR_HEIGHT, borderRadius: L.radius.pill, backgroundColor: C.paperWarm },
  band: { position: 'absolute', height: BAR_HEIGHT, backgroundColor: C.sageMist },
  marker: {
    position: 'absolute',
    top: (BAR_HEIGHT - MARKER_SIZE) / 2,
    width: MARKER_SIZE,
    height: MARKER_SIZE,
    marginLeft: -MARKER_SIZE / 2,
    borderWidth: 2.5,
    borderColor: C.paper,
    borderRadius: MARKER_SIZE / 2,
  },
  ends: { flexDirection: 'row', justifyContent: 'space-between' },
  end: { ...T.micro, fontVariant: ['tabular-nums'], color: C.inkMute },
})

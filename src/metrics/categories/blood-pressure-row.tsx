import { StyleSheet, View } from 'react-native'
import { IndicatorInfoButton } from '@/metrics/cards/indicator-info'
import { BloodPressureChart } from '@/metrics/categories/blood-pressure-chart'
import { BP_DIASTOLIC_TARGET, BP_SYSTOLIC_TARGET } from '@/metrics/categories/blood-pressure-layout'
import type { MetricItem } from '@/metrics/metric-item'
import { spokenDirection } from '@/metrics/observation-status'
import { chartHeight } from '@/trends/chart-height'
import type { ChartObservation } from '@/trends/chart-observation'
import { useLargeType } from '@/ui/large-type'
import { useMeasuredWidth } from '@/ui/measured-width'
import { joinSpoken } from '@/ui/spoken'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface BloodPressureRowProps {
  /** With the results of the chosen period. */
  sbpItem?: MetricItem
  dbpItem?: MetricItem
  /** The category that the card stands on. */
  categoryName: string
}

const NONE: readonly ChartObservation[] = []

/** Both pressures on one card, for neither says much without the other. */
export function BloodPressureRow({ sbpItem, dbpItem, categoryName }: BloodPressureRowProps) {
  const { width, onLayout } = useMeasuredWidth()
  const isLarge = useLargeType()
  const sbpObs = sbpItem?.observations ?? NONE
  const dbpObs = dbpItem?.observations ?? NONE
  const systolic = latestPressure(sbpObs, BP_SYSTOLIC_TARGET)
  const diastolic = latestPressure(dbpObs, BP_DIASTOLIC_TARGET)
  const isHigh = systolic.isHigh || diastolic.isHigh
  const infoOn = (item?: MetricItem) =>
    item && <IndicatorInfoButton indicator={item.indicator} categoryName={categoryName} />
  return (
    <View style={styles.card}>
      <View style={[styles.bar, { backgroundColor: isHigh ? C.coral : C.sage }]} />
      <View style={[styles.head, isLarge && styles.stacked]}>
        <View style={[styles.about, isLarge && styles.ownLine]}>
          <Text role="heading" style={styles.title}>
            血压
          </Text>
          <Text style={styles.detail}>目标 &lt;130/80 mmHg</Text>
        </View>
        <View style={styles.result}>
          <Text aria-label={`${systolic.spoken} / ${diastolic.spoken}`} style={styles.value}>
            <Text style={{ color: systolic.isHigh ? C.coral : C.sage }}>{systolic.text}</Text>
            <Text style={styles.slash}> / </Text>
            <Text style={{ color: diastolic.isHigh ? C.coral : C.sage }}>{diastolic.text}</Text>
          </Text>
          <Text style={styles.detail}>mmHg</Text>
        </View>
      </View>
      <View onLayout={onLayout}>
        <BloodPressureChart
          sbpObs={sbpObs}
          dbpObs={dbpObs}
          width={width}
          height={chartHeight(width, 150)}
          accessories={{ systolic: infoOn(sbpItem), diastolic: infoOn(dbpItem) }}
        />
      </View>
    </View>
  )
}

function latestPressure(observations: readonly ChartObservation[], target: number) {
  const value = observations.at(-1)?.normalizedValue ?? null
  const isHigh = value !== null && value > target
  const text = value === null ? '—' : String(Math.round(value))
  return { text, isHigh, spoken: joinSpoken(text, spokenDirection(isHigh ? 'high' : 'normal')) }
}

const styles = StyleSheet.create({
  card: {
    flexGrow: 1,
    gap: L.space.md,
    padding: 18,
    borderWidth: 1,
    borderColor: C.lineSoft,
    borderRadius: L.radius.card,
    overflow: 'hidden',
    backgroundColor: C.paper,
  },
  bar: { position: 'absolute', top: 0, bottom: 0, left: 0, width: 4 },
  head: { flexDirection: 'row', justifyContent: 'space-between', gap: L.space.md },
  stacked: { flexWrap: 'wrap', justifyContent: 'flex-end' },
  about: { flex: 1, gap: L.space.xxs },
  ownLine: { flexBasis: '85%' },
  title: { ...T.cardTitle, color: C.ink },
  detail: { ...T.caption, color: C.inkSoft },
  result: { alignItems: 'flex-end', gap: L.space.xxs },
  value: T.monoLg,
  slash: { color: C.inkMute },
})

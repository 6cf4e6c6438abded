import { useMemo } from 'react'
import { StyleSheet, View } from 'react-native'
import { ArchiveCard } from '@/metrics/cards/archive-card'
import { LineChartRow } from '@/metrics/cards/line-chart-row'
import {
  chooseCard,
  hasChartableNumericValue,
  isQualitative,
} from '@/metrics/cards/observation-shape'
import { StatusTimeline, type StatusTimelineProps } from '@/metrics/cards/status-timeline'
import type { MetricItem } from '@/metrics/metric-item'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

/** Draws the results of one series in the form that suits them. */
export function MetricIndicatorRow(props: StatusTimelineProps) {
  const { item } = props
  const card = useMemo(() => chooseCard(item), [item])
  if (card === 'mixed') return <MixedResultCard {...props} />
  if (card === 'timeline') return <StatusTimeline {...props} />
  if (card === 'archive') return <ArchiveCard {...props} />
  return <LineChartRow {...props} />
}

/** Numbers and grades under one name, each drawn in its own way. */
function MixedResultCard({ item, ...props }: StatusTimelineProps) {
  const [numbers, grades] = useMemo(
    () =>
      [hasChartableNumericValue, isQualitative].map((belongs): MetricItem => ({
        ...item,
        observations: item.observations.filter(belongs),
      })) as [MetricItem, MetricItem],
    [item],
  )
  return (
    <View style={styles.card}>
      <View style={styles.head}>
        <Text role="heading" style={styles.title}>
          {item.indicator.displayNameZh}
        </Text>
        <Text style={styles.counts}>
          {`定量 ${numbers.observations.length} 次 · 定性 ${grades.observations.length} 次`}
        </Text>
      </View>
      <LineChartRow {...props} item={numbers} hideTitle />
      <StatusTimeline {...props} item={grades} hideTitle />
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: L.space.lg },
  head: { gap: L.space.xxs },
  title: { ...T.cardTitle, color: C.ink },
  counts: { ...T.caption, color: C.inkSoft },
})

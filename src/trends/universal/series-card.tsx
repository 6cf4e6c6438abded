import { useMemo } from 'react'
import { StyleSheet, View } from 'react-native'
import { formatUnit } from '@/indicators/unit-text'
import { MetricIndicatorRow } from '@/metrics/cards/metric-indicator-row'
import { specimenFamilyLabel } from '@/results/report-labels'
import { kindLabel } from '@/trends/kind-look'
import { MultiResultTrendOverview } from '@/trends/tracks/multi-result-trend-overview'
import type { TrendPoint } from '@/trends/trend-records'
import { shownUnit } from '@/trends/trend-series'
import { buildTrendTracks } from '@/trends/trend-tracks'
import { AddManualButton } from '@/trends/universal/add-manual-button'
import { universalToMetricItem } from '@/trends/universal/series-as-item'
import {
  CategoricalHistory,
  EmptyTrendState,
  ManualHistory,
  TextHistory,
} from '@/trends/universal/series-histories'
import type { UniversalSeries } from '@/trends/universal/trend-in-period'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface SeriesCardProps {
  series: UniversalSeries
  periodMonths: number | null
  /** Those of the period, oldest first. */
  points: readonly TrendPoint[]
  onAdd: () => void
  onEdit: (point: TrendPoint) => void
  onDelete: (point: TrendPoint) => void
  /** For a result that has no buttons beside it. */
  onManualPointPress: (point: TrendPoint) => void
}

/** One series of a trend: its results as they are best seen, and what the person typed in. */
export function SeriesCard({
  series,
  periodMonths,
  points,
  onAdd,
  onEdit,
  onDelete,
  onManualPointPress,
}: SeriesCardProps) {
  const { valueKind, methodKeys } = series
  const latest = points.at(-1)
  const isEmpty = series.points.length === 0
  const manual = points.filter(({ verificationStatus }) => verificationStatus === 'manual')
  const about = [
    kindLabel(valueKind),
    specimenFamilyLabel(series.specimenFamily),
    latest && formatUnit(shownUnit(latest)),
    methodKeys.join('、'),
  ]
  return (
    <View style={styles.card}>
      <View style={styles.head}>
        <View style={styles.about}>
          <Text role="heading" style={styles.name}>
            {series.displayName}
          </Text>
          <Text style={styles.detail}>{about.filter(Boolean).join(' · ')}</Text>
        </View>
        <View style={styles.badge}>
          <Text style={styles.count}>{series.points.length}</Text>
        </View>
      </View>
      {isEmpty ? (
        <EmptyTrendState />
      ) : !latest ? (
        <Text style={styles.detail}>该时间段无记录</Text>
      ) : valueKind === 'categorical' ? (
        <CategoricalHistory points={points} />
      ) : valueKind === 'text' ? (
        <TextHistory points={points} />
      ) : valueKind === 'numeric' && points.some(({ chartable }) => !chartable) ? (
        // A line has no place for a limit such as "<0.5".
        <MultiResultTrendOverview
          isPart
          title={series.displayName}
          {...buildTrendTracks([{ ...series, points }])}
          onManualPointPress={onManualPointPress}
        />
      ) : (
        <UniversalMetricCard
          series={series}
          periodMonths={periodMonths}
          onManualPointPress={(id) => {
            const pressed = manual.find((point) => point.id === id)
            if (pressed) onManualPointPress(pressed)
          }}
        />
      )}
      {valueKind !== 'ordinal' && (
        <ManualHistory points={manual} onEdit={onEdit} onDelete={onDelete} />
      )}
      <View style={styles.divider} />
      <AddManualButton empty={isEmpty} onPress={onAdd} />
    </View>
  )
}

interface UniversalMetricCardProps {
  series: UniversalSeries
  periodMonths: number | null
  onManualPointPress: (id: string) => void
}

function UniversalMetricCard({
  series,
  periodMonths,
  onManualPointPress,
}: UniversalMetricCardProps) {
  const item = useMemo(() => universalToMetricItem(series, periodMonths), [series, periodMonths])
  if (!item) return null
  return (
    <MetricIndicatorRow
      hideTitle
      item={item}
      periodMonths={periodMonths}
      onObservationPress={({ id }) => onManualPointPress(id)}
    />
  )
}

const styles = StyleSheet.create({
  card: {
    gap: L.space.lg,
    padding: 18,
    borderWidth: 1,
    borderColor: C.lineSoft,
    borderRadius: L.radius.card,
    backgroundColor: C.paper,
  },
  divider: { height: 1, backgroundColor: C.lineSoft },
  head: { flexDirection: 'row', alignItems: 'center', gap: L.space.md },
  about: { flex: 1, gap: L.space.xxs },
  name: { ...T.cardTitle, color: C.ink },
  detail: { ...T.caption, lineHeight: 18, color: C.inkSoft },
  badge: {
    alignItems: 'center',
    justifyContent: 'center',
    minWidth: 32,
    height: 32,
    paddingHorizontal: L.space.xs,
    borderRadius: 16,
    backgroundColor: C.sageSoft,
  },
  count: { ...T.monoSm, color: C.sageDeep },
})

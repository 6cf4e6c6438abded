import { useMemo } from 'react'
import { StyleSheet, View } from 'react-native'
import { showCrossHospitalWarning } from '@/indicators/indicator-boards'
import { CardHead } from '@/metrics/cards/card-head'
import { shownResult } from '@/metrics/cards/card-texts'
import type { CardProps } from '@/metrics/metric-item'
import {
  type ObservationStatus,
  obsStatusColor,
  obsStatusDirection,
  spokenDirection,
  statusColor,
} from '@/metrics/observation-status'
import { formatObservationShortDate } from '@/results/observation-dates'
import { filterByPeriod } from '@/results/periods'
import type { ChartObservation } from '@/trends/chart-observation'
import { qualitativeGrade } from '@/trends/qualitative-look'
import { joinSpoken } from '@/ui/spoken'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

/** Results that no chart can compare: the latest, and a few before it. */
export function ArchiveCard({ item: { indicator, observations: all }, periodMonths }: CardProps) {
  const observations = useMemo(() => filterByPeriod(all, periodMonths), [all, periodMonths])
  const latest = observations.at(-1)
  if (!latest) return null

  const date = formatObservationShortDate(latest.observedAt, latest.sourceKind)
  const meta = [!indicator.trendable && '补充项', date, latest.hospitalName || '未知医院']
  return (
    <View style={styles.card}>
      <CardHead
        title={indicator.displayNameZh}
        detail={meta.filter(Boolean).join(' · ')}
        valueColor={
          indicator.valueType === 'ordinal'
            ? statusColor(qualStatus(latest.rawValue))
            : obsStatusColor(latest)
        }
        {...shownResult(latest)}
      />
      {showCrossHospitalWarning(indicator.key, indicator.valueType) && (
        <Text style={styles.note}>此指标因试剂/方法差异，不同医院结果不能直接比较。</Text>
      )}
      {observations.length > 1 && (
        <>
          <Text style={styles.note}>{`共 ${observations.length} 次记录`}</Text>
          <RecentHistoryRows observations={observations} />
        </>
      )}
    </View>
  )
}

function qualStatus(result: string | null | undefined): ObservationStatus {
  const grade = qualitativeGrade(result)
  if (grade === null) return 'neutral'
  return (['good', 'watch'] as const)[grade] ?? 'concern'
}

function RecentHistoryRows({ observations }: { observations: readonly ChartObservation[] }) {
  return (
    <View style={styles.rows}>
      <Text style={styles.rowsTitle}>最近记录</Text>
      {observations
        .slice(-3)
        .reverse()
        .map((observation) => {
          const { value, unit } = shownResult(observation)
          const result = unit ? `${value} ${unit}` : value
          return (
            <View key={observation.id} style={styles.row}>
              <View style={[styles.dot, { backgroundColor: obsStatusColor(observation) }]} />
              <Text style={styles.date}>
                {formatObservationShortDate(observation.observedAt, observation.sourceKind)}
              </Text>
              <Text
                aria-label={joinSpoken(result, spokenDirection(obsStatusDirection(observation)))}
                style={styles.value}
              >
                {result}
              </Text>
            </View>
          )
        })}
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: L.space.md },
  note: { ...T.caption, lineHeight: 18, color: C.inkSoft },
  rows: { gap: L.space.sm },
  rowsTitle: { ...T.compactTitle, color: C.ink },
  row: { flexDirection: 'row', alignItems: 'center', gap: L.space.sm },
  dot: { width: 6, height: 6, borderRadius: 3 },
  date: { ...T.monoSm, color: C.inkSoft },
  value: { ...T.monoSm, flex: 1, textAlign: 'right', color: C.ink },
})

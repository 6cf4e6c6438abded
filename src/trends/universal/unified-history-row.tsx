import { memo } from 'react'
import { StyleSheet, View } from 'react-native'
import { observationDisplayDateKey } from '@/results/observation-dates'
import type { ConceptHistoryItem } from '@/trends/concept-timeline'
import { kindColor, kindLabel } from '@/trends/kind-look'
import { qualitativeRawValue, qualitativeVisual } from '@/trends/qualitative-look'
import type { TrendPoint } from '@/trends/trend-records'
import { formatDate, t } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface UnifiedHistoryRowProps {
  item: ConceptHistoryItem
  /** The newest of the list. */
  first: boolean
}

/** One result among those of the other series. */
export const UnifiedHistoryRow = memo(function UnifiedHistoryRow({
  item,
  first,
}: UnifiedHistoryRowProps) {
  const { point, valueKind } = item
  const grade =
    valueKind === 'ordinal'
      ? qualitativeVisual(qualitativeRawValue(point), item.qualitativeScale, first)
      : null
  const rawName = point.rawName.trim()
  return (
    <View style={[styles.row, !first && styles.line]}>
      <View
        style={[
          styles.bar,
          { backgroundColor: grade?.fill ?? kindColor(valueKind), opacity: grade?.opacity ?? 1 },
        ]}
      />
      <View style={styles.content}>
        <View style={styles.origin}>
          <Text style={styles.date}>{formatHistoryDate(point)}</Text>
          <Text numberOfLines={2} style={styles.source}>
            {pointSource(point)}
          </Text>
        </View>
        <Text style={styles.series}>{`${item.seriesName} · ${kindLabel(valueKind)}`}</Text>
        <Text
          style={[
            valueKind === 'text' ? styles.words : styles.value,
            grade && { color: grade.text },
          ]}
        >
          {item.displayValue}
        </Text>
        {rawName !== '' && rawName !== item.seriesName.trim() && (
          <Text numberOfLines={2} style={styles.series}>
            {rawName}
          </Text>
        )}
      </View>
    </View>
  )
})

function formatHistoryDate(point: TrendPoint) {
  return formatDate(observationDisplayDateKey(point.observedAt, point.sourceKind), {
    year: 'numeric',
    month: 'numeric',
    day: 'numeric',
  })
}

/** Where a result comes from, in words. */
export function pointSource(point: TrendPoint) {
  if (point.sourceKind === 'manual_self') return t('metricHome.manualSourceSelf')
  const names = [point.hospitalName, point.departmentName, point.doctorName]
  const place = names.filter(Boolean).join(' · ')
  if (place) return place
  return point.sourceKind === 'manual_hospital'
    ? t('metricHome.manualHospital')
    : t('metricHome.conceptReportRecord')
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', gap: L.space.md, paddingVertical: L.space.md },
  line: { borderTopWidth: StyleSheet.hairlineWidth, borderColor: C.line },
  bar: { width: 3, borderRadius: 2 },
  content: { flex: 1, gap: L.space.xxs },
  origin: { flexDirection: 'row', justifyContent: 'space-between', gap: L.space.md },
  date: { ...T.monoSm, color: C.inkSoft },
  source: { ...T.caption, flexShrink: 1, color: C.inkSoft },
  series: { ...T.caption, color: C.inkSoft },
  value: { ...T.numList, color: C.ink },
  words: { ...T.body, lineHeight: 21, color: C.ink },
})

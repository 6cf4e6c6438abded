import { StyleSheet, View } from 'react-native'
import { formatUnit } from '@/indicators/unit-text'
import { specimenFamilyLabel } from '@/results/report-labels'
import { kindLabel } from '@/trends/kind-look'
import { t } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'
import { keepWordsWhole } from '@/ui/whole-words'
import type { UserMetric } from '@/user-metrics/records'

/** What tells one series of a trend from the others. */
export function seriesMeta({ valueKind, specimenFamily, standardUnitRaw, methodKeys }: UserMetric) {
  const parts = [
    kindLabel(valueKind),
    specimenFamilyLabel(specimenFamily) ?? t('userMetrics.unknownSpecimen'),
    formatUnit(standardUnitRaw) || t('userMetrics.originalUnit'),
    methodKeys.join('、'),
  ]
  return parts.filter(Boolean).join(' · ')
}

interface SeriesSummariesProps {
  conceptName: string
  series: readonly UserMetric[]
}

export function SeriesSummaries({ conceptName, series }: SeriesSummariesProps) {
  const saysNothingNew = series.length === 1 && series[0]!.displayName.trim() === conceptName.trim()
  return (
    <View style={styles.list}>
      {series.map((metric) => (
        <SeriesSummary key={metric.id} metric={metric} isNameless={saysNothingNew} />
      ))}
    </View>
  )
}

export function SeriesSummary({
  metric,
  isNameless,
}: {
  metric: UserMetric
  isNameless?: boolean
}) {
  return (
    <View style={styles.series}>
      {!isNameless && <Text style={styles.name}>{metric.displayName}</Text>}
      <Text style={styles.meta}>{keepWordsWhole(seriesMeta(metric))}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  list: { gap: L.space.sm },
  series: { gap: 2 },
  name: { ...T.bodyMed, color: C.ink },
  meta: { ...T.caption, lineHeight: 18, color: C.inkSoft },
})

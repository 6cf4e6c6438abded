import { StyleSheet, View } from 'react-native'
import { formatUnit } from '@/indicators/unit-text'
import { manageStyles } from '@/metrics/manage/manage-page'
import type { MetricMergePreview } from '@/metrics/manage/merge-preview'
import { SeriesSummaries, SeriesSummary } from '@/metrics/manage/series-summaries'
import { findRow } from '@/store/row-look-up'
import { useLargeType } from '@/ui/large-type'
import { t, type TextKey } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'
import type { ConceptGroupingPlan } from '@/user-metrics/changes/concept-grouping'
import type { UserMetricConceptGroupingOption } from '@/user-metrics/changes/grouping-selection'
import type { UserMetric } from '@/user-metrics/records'

const EVIDENCE: Readonly<Record<ConceptGroupingPlan['identityEvidence'], TextKey>> = {
  shared_indicator: 'userMetrics.sharedKnowledgeEvidence',
  shared_alias: 'userMetrics.sharedAliasEvidence',
  manual_confirmation: 'userMetrics.manualIdentityConfirmation',
}

/** Why the two are joined, and where each of their series goes. */
export function MergeDetails({ source, selected }: MetricMergePreview) {
  const { plan } = selected
  const series = [...source.series, ...selected.series]
  const notes = plan.mergePairs.flatMap(({ absorbedMetricId, survivorMetricId }) => {
    const absorbed = findRow(series, 'id', absorbedMetricId)
    const survivor = findRow(series, 'id', survivorMetricId)
    return absorbed && survivor ? describePair(absorbed, survivor) : []
  })
  const separate = plan.separateSeries.flatMap(
    ({ metricId }) => findRow(series, 'id', metricId) ?? [],
  )
  return (
    <>
      <View style={manageStyles.card}>
        <Text style={styles.label}>{t('userMetrics.identityBasis')}</Text>
        <Text style={manageStyles.cardTitle}>{t(EVIDENCE[plan.identityEvidence])}</Text>
        <Text style={manageStyles.hint}>
          {t('userMetrics.groupImpact', {
            merged: plan.mergePairs.length,
            separate: plan.separateSeries.length,
          })}
        </Text>
        {[...new Set(notes)].map((note) => (
          <Text key={note} style={styles.note}>
            {note}
          </Text>
        ))}
      </View>
      <Side option={source} badge={t('userMetrics.groupPrimaryBadge')} />
      <Side option={selected} badge={t('userMetrics.groupIncomingBadge')} />
      {separate.length > 0 && (
        <View style={manageStyles.card}>
          <Text style={styles.label}>{t('userMetrics.groupSeparateSeries')}</Text>
          {separate.map((metric) => (
            <SeriesSummary key={metric.id} metric={metric} />
          ))}
        </View>
      )}
    </>
  )
}

const unitOf = ({ standardUnitRaw }: UserMetric) =>
  formatUnit(standardUnitRaw) || t('userMetrics.originalUnit')

function describePair(absorbed: UserMetric, survivor: UserMetric) {
  const notes: string[] = []
  if (absorbed.standardUnitRaw !== survivor.standardUnitRaw) {
    notes.push(
      t('userMetrics.groupConversionPreview', { from: unitOf(absorbed), to: unitOf(survivor) }),
    )
  }
  if (survivor.originKind === 'lab' && absorbed.originKind === 'manual') {
    notes.push(t('userMetrics.groupLabAnchorPromotion', { unit: unitOf(survivor) }))
  }
  return notes
}

function Side({ option, badge }: { option: UserMetricConceptGroupingOption; badge: string }) {
  const isLarge = useLargeType()
  const { concept, series } = option
  return (
    <View style={manageStyles.card}>
      <View style={[manageStyles.row, isLarge && styles.stacked]}>
        <Text style={[manageStyles.cardTitle, styles.name, isLarge && styles.ownLine]}>
          {concept.displayName}
        </Text>
        <Text style={styles.badge}>{badge}</Text>
      </View>
      <SeriesSummaries conceptName={concept.displayName} series={series} />
    </View>
  )
}

const styles = StyleSheet.create({
  label: { ...T.compactTitle, color: C.inkSoft },
  note: { ...T.caption, lineHeight: 18, color: C.amberText },
  stacked: { flexWrap: 'wrap' },
  name: { flex: 1, minWidth: 0 },
  ownLine: { flexBasis: '100%' },
  badge: {
    ...T.labelCjk,
    flexShrink: 0,
    overflow: 'hidden',
    paddingHorizontal: L.space.sm,
    paddingVertical: L.space.xxs,
    borderRadius: L.radius.pill,
    backgroundColor: C.sageSoft,
    color: C.sageDeep,
  },
})

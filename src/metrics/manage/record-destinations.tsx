import { StyleSheet, TextInput, View } from 'react-native'
import { formatUnit } from '@/indicators/unit-text'
import { manageStyles } from '@/metrics/manage/manage-page'
import { AssignmentOption } from '@/review/destinations/assignment-option'
import type { useTrendSearch } from '@/review/destinations/use-trend-search'
import { t } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'
import type { ReportCoreIndicatorTarget } from '@/user-metrics/core-indicator-targets'
import type { ReportTrendTarget } from '@/user-metrics/trend-destinations'

/** Where the chosen records shall go. */
export type Destination =
  | { kind: 'trend'; target: ReportTrendTarget }
  | { kind: 'indicator'; target: ReportCoreIndicatorTarget }

interface RecordDestinationsProps {
  /** The trend that has the records now. */
  current: ReportTrendTarget | undefined
  search: ReturnType<typeof useTrendSearch>
  chosen: Destination | null
  /** Some of the records come from reports, whose further results follow them. */
  hasResults: boolean
  onChoose: (destination: Destination) => void
}

export function RecordDestinations({
  current,
  search: { typed, setTyped, found },
  chosen,
  hasResults,
  onChoose,
}: RecordDestinationsProps) {
  const isNothingFound =
    found !== null && found.localTargets.length + found.catalogTargets.length === 0
  return (
    <>
      {current && (
        <>
          <Text style={manageStyles.label}>{t('reportDetail.currentOne')}</Text>
          <View style={[manageStyles.card, manageStyles.row]}>
            <View style={manageStyles.words}>
              <Text style={manageStyles.cardTitle}>{current.displayName}</Text>
              <Text style={manageStyles.hint}>{countRecords(current)}</Text>
            </View>
            <View style={styles.ring}>
              <View style={styles.dot} />
            </View>
          </View>
        </>
      )}
      <Text style={manageStyles.label}>{t('reportDetail.destinationSearchPlaceholder')}</Text>
      <TextInput
        aria-label={t('reportDetail.destinationSearchPlaceholder')}
        placeholder={t('reportDetail.destinationSearchPlaceholder')}
        placeholderTextColor={C.inkMute}
        autoCapitalize="none"
        autoCorrect={false}
        enterKeyHint="search"
        value={typed}
        onChangeText={setTyped}
        style={manageStyles.field}
      />
      {found?.localTargets.map((target) => (
        <AssignmentOption
          key={target.metricId}
          title={target.displayName}
          accessibilityTitle={target.displayName}
          meta={[formatUnit(target.standardUnitRaw), countRecords(target)]
            .filter(Boolean)
            .join(' · ')}
          selected={chosen?.kind === 'trend' && chosen.target.metricId === target.metricId}
          onPress={() => onChoose({ kind: 'trend', target })}
        />
      ))}
      {found?.catalogTargets.map((target) => (
        <AssignmentOption
          key={target.id}
          title={target.displayNameZh}
          accessibilityTitle={target.displayNameZh}
          badge={t('userMetrics.coreIndicator')}
          meta={t('userMetrics.coreTargetAvailable')}
          selected={chosen?.kind === 'indicator' && chosen.target.id === target.id}
          onPress={() => onChoose({ kind: 'indicator', target })}
        />
      ))}
      {isNothingFound && (
        <Text style={styles.nothing}>
          {t('reportDetail.destinationSearchEmptyBody', { query: found.query })}
        </Text>
      )}
      <Text style={manageStyles.hint}>
        {t(hasResults ? 'userMetrics.rememberAutomatic' : 'userMetrics.manualMoveOnly')}
      </Text>
    </>
  )
}

const countRecords = ({ resultCount }: ReportTrendTarget) =>
  t('reportDetail.trendRecordCount', { count: resultCount })

const styles = StyleSheet.create({
  ring: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 22,
    height: 22,
    borderWidth: 1.5,
    borderColor: C.sage,
    borderRadius: 11,
  },
  dot: { width: 12, height: 12, borderRadius: 6, backgroundColor: C.sage },
  nothing: { ...T.bodySm, lineHeight: 20, paddingVertical: L.space.md, color: C.inkSoft },
})

import { useCallback, useMemo, useState } from 'react'
import { Pressable, RefreshControl, StyleSheet, useWindowDimensions, View } from 'react-native'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { getIndicatorEducation } from '@/education/indicator-education'
import { IndicatorEducationContent } from '@/education/indicator-education-content'
import { formatListedValue, formatRange } from '@/indicators/number-text'
import type { ReferenceRangeBounds } from '@/indicators/reference-ranges'
import { areUnitsApart } from '@/indicators/same-unit'
import { formatUnit } from '@/indicators/unit-text'
import { obsStatusDirection, spokenDirection } from '@/metrics/observation-status'
import { formatObservationDate } from '@/results/observation-dates'
import type { ObsSummary } from '@/results/observation-records'
import { PeriodControl } from '@/results/period-control'
import { filterByPeriod, monthsOfPeriod, type PeriodKey } from '@/results/periods'
import { isFlagged } from '@/review/table/result-value'
import { chartHeight } from '@/trends/chart-height'
import { pointReferenceText } from '@/trends/line-chart/chart-points'
import { LineChart } from '@/trends/line-chart/line-chart'
import { computeObservationState } from '@/trends/observation-state'
import { trendsApi } from '@/trends/trends-api'
import { getAdaptiveLayout } from '@/ui/adaptive-layout'
import { BrandSpinner } from '@/ui/brand-spinner'
import { ScreenHeader } from '@/ui/screen-header'
import { FlatList } from '@/ui/scroll-view'
import { joinSpoken } from '@/ui/spoken'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'
import { useGoBack } from '@/ui/use-go-back'
import { useLoadOnFocus } from '@/ui/use-load-on-focus'
import { useRouteParams } from '@/ui/use-route-params'

/** Every stored result of one built-in indicator, whichever trend it is on. */
export function IndicatorTrendScreen() {
  const { indicatorId } = useRouteParams<{ indicatorId: string }>()
  const insets = useSafeAreaInsets()
  const goBack = useGoBack()
  const load = useCallback(async () => (await trendsApi.getTrends(indicatorId)).data, [indicatorId])
  const { data, isLoading, reload } = useLoadOnFocus(load)
  if (data) return <IndicatorTrend {...data} reload={reload} />
  return (
    <View style={[styles.screen, styles.waiting, { paddingTop: insets.top }]}>
      {isLoading ? (
        <BrandSpinner size="large" color={C.sage} />
      ) : (
        <>
          <Text role="alert" style={styles.failure}>
            加载失败
          </Text>
          <Pressable role="link" onPress={goBack} style={styles.back}>
            <Text style={styles.backText}>返回</Text>
          </Pressable>
        </>
      )}
    </View>
  )
}

type IndicatorTrendProps = Awaited<ReturnType<typeof trendsApi.getTrends>>['data'] & {
  reload: () => Promise<void>
}

function IndicatorTrend({ indicator, observations, reload }: IndicatorTrendProps) {
  const insets = useSafeAreaInsets()
  const { contentWidth } = getAdaptiveLayout({ width: useWindowDimensions().width })
  const [period, setPeriod] = useState<PeriodKey>('all')
  const [isRefreshing, setIsRefreshing] = useState(false)
  const months = monthsOfPeriod(period)
  const oldest = observations[0]!
  const range = { low: oldest.normalizedReferenceLow, high: oldest.normalizedReferenceHigh }
  const unit = oldest.normalizedUnit ?? indicator.canonicalUnit
  const shown = useMemo(
    () =>
      filterByPeriod(observations, months).map((observation) => ({
        ...observation,
        // What can't be brought into the unit of the line is only listed.
        chartable: observation.chartable && !areUnitsApart(observation.normalizedUnit, unit),
      })),
    [observations, months, unit],
  )
  const newestFirst = useMemo(() => [...shown].reverse(), [shown])
  const education = getIndicatorEducation(indicator.key)
  const isNarrowed = shown.length < observations.length

  async function refresh() {
    setIsRefreshing(true)
    await reload()
    setIsRefreshing(false)
  }
  return (
    <GestureHandlerRootView style={styles.screen}>
      <FlatList
        data={newestFirst}
        keyExtractor={({ id }) => id}
        renderItem={({ item }) => <ObsRow observation={item} range={range} />}
        refreshControl={
          <RefreshControl
            refreshing={isRefreshing}
            onRefresh={() => void refresh()}
            colors={[C.sage]}
            tintColor={C.sage}
          />
        }
        contentContainerStyle={[
          styles.content,
          { width: contentWidth, paddingTop: insets.top + 10, paddingBottom: insets.bottom + 48 },
        ]}
        ListHeaderComponent={
          <View style={styles.head}>
            <ScreenHeader backLabel="返回" title={indicator.displayNameZh} />
            <PeriodControl selected={period} onSelect={setPeriod} />
            <View style={styles.chart}>
              {shown.length > 1 || !isNarrowed ? (
                <LineChart
                  observations={shown}
                  indicatorName={indicator.displayNameZh}
                  refLow={range.low}
                  refHigh={range.high}
                  unit={formatUnit(unit)}
                  width={contentWidth - 48}
                  height={chartHeight(contentWidth - 48, 200)}
                  inset={TEXT_INSET}
                />
              ) : (
                <View style={styles.tooFew}>
                  <Text style={styles.hint}>该时间段内数据不足，切换至"全部"查看</Text>
                </View>
              )}
              {range.low !== null && range.high !== null && (
                <Text style={[styles.hint, styles.range]}>
                  {`参考范围：${formatRange(range)} ${formatUnit(unit)}`}
                </Text>
              )}
            </View>
            {education && (
              <View style={styles.education}>
                <IndicatorEducationContent
                  education={education}
                  mode="full"
                  observation={computeObservationState(observations)}
                />
              </View>
            )}
            <Text role="heading" style={styles.title}>
              {`历史记录（${shown.length} 条${isNarrowed ? `，共 ${observations.length} 条` : ''}）`}
            </Text>
          </View>
        }
        ListEmptyComponent={<Text style={[styles.hint, styles.row]}>该时间段无记录</Text>}
      />
    </GestureHandlerRootView>
  )
}

interface ObsRowProps {
  observation: ObsSummary
  range: ReferenceRangeBounds
}

function ObsRow({ observation, range }: ObsRowProps) {
  const { normalizedValue, rawValue, rawUnit, chartable, rawReferenceRange } = observation
  const isNumber = normalizedValue !== null && (chartable || !rawValue)
  const unit = isNumber ? observation.normalizedUnit : rawUnit
  const value = isNumber ? formatListedValue(normalizedValue, range) : (rawValue ?? '—')
  const isMarked = isAbnormal(observation, range)
  const reference = pointReferenceText({
    isConverted: areUnitsApart(rawUnit, unit),
    rawReferenceRange,
    referenceLow: observation.normalizedReferenceLow,
    referenceHigh: observation.normalizedReferenceHigh,
  })
  return (
    <View style={[styles.row, styles.record]}>
      <View style={styles.origin}>
        <Text style={styles.date}>{formatObservationDate(observation.observedAt, 'report')}</Text>
        {observation.hospitalName && <Text style={styles.hint}>{observation.hospitalName}</Text>}
        {rawReferenceRange && <Text style={styles.hint}>{`参考: ${reference}`}</Text>}
      </View>
      <View style={styles.result}>
        <Text
          aria-label={joinSpoken(
            unit ? `${value} ${formatUnit(unit)}` : value,
            isMarked && (spokenDirection(obsStatusDirection(observation)) ?? '异常'),
          )}
          style={[styles.value, isMarked && styles.abnormal]}
        >
          {value}
          {unit && <Text style={styles.hint}>{` ${formatUnit(unit)}`}</Text>}
        </Text>
        <View
          style={[styles.dot, observation.verificationStatus === 'verified' && styles.verified]}
        />
      </View>
    </View>
  )
}

/** By the range that the chart shows or, where there is none, by what the report marked. */
function isAbnormal(
  { normalizedValue, rawFlag, chartable }: ObsSummary,
  { low, high }: ReferenceRangeBounds,
) {
  if (chartable && normalizedValue !== null && (low ?? high) !== null)
    return normalizedValue < (low ?? -Infinity) || normalizedValue > (high ?? Infinity)
  return isFlagged(rawFlag)
}

/** Of the chart's card. */
const TEXT_INSET = L.space.md

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: C.cream },
  waiting: { alignItems: 'center', justifyContent: 'center', gap: L.space.sm },
  failure: { ...T.body, color: C.coralText },
  back: { alignItems: 'center', justifyContent: 'center', minWidth: 72, minHeight: L.touchMin },
  backText: { ...T.bodyMed, color: C.sageDeep },
  content: { alignSelf: 'center', maxWidth: '100%' },
  head: { gap: L.space.lg, paddingBottom: L.space.sm },
  chart: {
    gap: L.space.sm,
    marginHorizontal: 20,
    paddingVertical: L.space.md,
    paddingHorizontal: L.space.xxs,
    borderRadius: L.radius.card,
    backgroundColor: C.paper,
  },
  education: {
    marginHorizontal: 20,
    padding: L.space.xl,
    borderRadius: L.radius.card,
    backgroundColor: C.paper,
  },
  range: { paddingHorizontal: TEXT_INSET },
  tooFew: { alignItems: 'center', justifyContent: 'center', height: 120 },
  hint: { ...T.caption, lineHeight: 18, color: C.inkSoft },
  title: { ...T.cardTitle, paddingHorizontal: 20, color: C.ink },
  row: { marginHorizontal: 20, paddingVertical: L.space.md },
  record: {
    flexDirection: 'row',
    justifyContent: 'space-between',
    gap: L.space.md,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderColor: C.line,
  },
  origin: { flexShrink: 1, gap: 2 },
  date: { ...T.mono, color: C.ink },
  result: { alignItems: 'flex-end', gap: L.space.xs },
  value: { ...T.numList, color: C.ink },
  abnormal: { color: C.coralText },
  dot: { width: 6, height: 6, borderRadius: 3, backgroundColor: C.lineStrong },
  verified: { backgroundColor: C.sage },
})

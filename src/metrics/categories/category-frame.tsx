import type { ComponentType, ReactNode } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import type { IconProps } from '@/metrics/categories/category-icons'
import { MetricDetailHeader } from '@/metrics/metric-detail-header'
import { PeriodControl } from '@/results/period-control'
import type { PeriodKey } from '@/results/periods'
import { getAdaptiveLayout } from '@/ui/adaptive-layout'
import { BrandSpinner } from '@/ui/brand-spinner'
import { LoadFailure } from '@/ui/loading-place'
import { ScrollView } from '@/ui/scroll-view'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'
import { useGoBack } from '@/ui/use-go-back'

export interface CategoryTheme {
  Icon: ComponentType<IconProps>
  color: string
  background: string
}

interface CategoryFrameProps {
  title: string
  theme: CategoryTheme
  recordedCount: number
  period: PeriodKey
  onSelectPeriod: (period: PeriodKey) => void
  isLoading: boolean
  /** Given where nothing could be read. */
  onRetry?: () => void
  children: ReactNode
}

/** What the screens of boards and of lab categories have around their cards. */
export function CategoryFrame({
  title,
  theme,
  recordedCount,
  period,
  onSelectPeriod,
  isLoading,
  onRetry,
  children,
}: CategoryFrameProps) {
  const insets = useSafeAreaInsets()
  const { contentWidth } = getAdaptiveLayout({ width: useWindowDimensions().width })
  const goBack = useGoBack()
  return (
    <GestureHandlerRootView style={[styles.screen, { paddingTop: insets.top }]}>
      <MetricDetailHeader
        title={title}
        Icon={theme.Icon}
        themeColor={theme.color}
        themeBg={theme.background}
        recordedCount={recordedCount}
        onBack={goBack}
      />
      <View style={styles.period}>
        <PeriodControl selected={period} onSelect={onSelectPeriod} />
      </View>
      {isLoading ? (
        <View style={styles.spinner}>
          <BrandSpinner color={C.sage} />
        </View>
      ) : (
        <ScrollView
          overScrollMode="never"
          contentContainerStyle={[
            styles.content,
            { width: contentWidth, paddingBottom: insets.bottom + 40 },
          ]}
        >
          {onRetry ? <LoadFailure onRetry={onRetry} /> : children}
        </ScrollView>
      )}
    </GestureHandlerRootView>
  )
}

interface NoCategoryDataProps {
  /** Results there are, only none of the chosen period. */
  isRecorded: boolean
  hint: string
}

export function NoCategoryData({ isRecorded, hint }: NoCategoryDataProps) {
  return (
    <View style={styles.empty}>
      <Text style={styles.emptyTitle}>暂无数据</Text>
      <Text style={styles.emptyText}>{isRecorded ? '该时间段无记录' : hint}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: C.cream },
  period: { paddingVertical: L.space.lg },
  spinner: { alignItems: 'center', paddingTop: 40 },
  content: { alignSelf: 'center', maxWidth: '100%', gap: L.space.md, paddingHorizontal: 20 },
  empty: { alignItems: 'center', gap: L.space.sm, paddingVertical: 64 },
  emptyTitle: { ...T.cardTitle, color: C.ink },
  emptyText: { ...T.bodySm, lineHeight: 20, textAlign: 'center', color: C.inkSoft },
})

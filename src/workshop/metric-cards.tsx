import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { MetricCardGrid } from '@/metrics/cards/metric-card-grid'
import { MetricIndicatorRow } from '@/metrics/cards/metric-indicator-row'
import { BloodPressureRow } from '@/metrics/categories/blood-pressure-row'
import type { MetricItem } from '@/metrics/metric-item'
import type { ChartObservation } from '@/trends/chart-observation'
import { ScrollView } from '@/ui/scroll-view'
import { C, L } from '@/ui/tokens'

const LATEST_DAY = new Date('2026-03-05')

/** One result for each of the last months, the newest last. */
function monthly(results: readonly (number | string)[]): ChartObservation[] {
  return results.map((result, index) => {
    const day = new Date(LATEST_DAY)
    day.setMonth(day.getMonth() - results.length + 1 + index)
    return {
      id: String(index),
      observedAt: day.toISOString().slice(0, 10),
      rawValue: String(result),
      normalizedValue: typeof result === 'number' ? result : null,
      verificationStatus: index % 4 === 2 ? 'manual' : 'verified',
      hospitalName: '云汀医院',
    }
  })
}

function itemOf(
  name: string,
  results: readonly (number | string)[],
  about: Partial<MetricItem['indicator']> = {},
): MetricItem {
  return {
    indicator: {
      id: name,
      key: '',
      displayNameZh: name,
      displayNameEn: '',
      canonicalUnit: null,
      abbreviation: null,
      valueType: 'numeric',
      trendable: true,
      displayCategory: null,
      projectKey: null,
      ...about,
    },
    observations: monthly(results),
    chartReferenceLow: 1.003,
    chartReferenceHigh: 1.03,
  }
}

const ITEMS = [
  itemOf('尿比重', [1.012, 1.035, 1.018, 1.0204]),
  itemOf('尿蛋白', ['阴性', '±', '+', '++', '+', '阴性'], { valueType: 'ordinal' }),
  itemOf('抗双链DNA抗体', [12, '阴性', 40, '阳性', 18], { valueType: 'mixed' }),
  itemOf('抗核抗体滴度', [80, 160, 80, 320], { trendable: false, key: 'ana' }),
]

const SYSTOLIC = itemOf('收缩压', [128, 135, 142, 126, 131, 124], { key: 'sbp' })
const DIASTOLIC = itemOf('舒张压', [78, 84, 88, 79, 82, 76], { key: 'dbp' })

/** The cards of indicators, one for each kind of results. */
export default function MetricCards() {
  return (
    <GestureHandlerRootView style={styles.page}>
      <ScrollView contentContainerStyle={styles.content}>
        <MetricCardGrid>
          {ITEMS.map((item) => (
            <Frame key={item.indicator.id}>
              <MetricIndicatorRow item={item} periodMonths={null} onObservationPress={() => {}} />
            </Frame>
          ))}
          <BloodPressureRow sbpItem={SYSTOLIC} dbpItem={DIASTOLIC} categoryName="其他" />
          <BloodPressureRow sbpItem={itemOf('收缩压', [142])} categoryName="其他" />
        </MetricCardGrid>
      </ScrollView>
    </GestureHandlerRootView>
  )
}

function Frame({ children }: { children: ReactNode }) {
  return <View style={styles.frame}>{children}</View>
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: C.cream },
  content: { padding: 20 },
  frame: { flexGrow: 1, padding: 18, borderRadius: L.radius.card, backgroundColor: C.paper },
})

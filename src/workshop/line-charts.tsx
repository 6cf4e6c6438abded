import { useEffect, useMemo, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { drawPaper } from '@/dev-seed/ten-years/drawn-pictures'
import { files } from '@/platform/files'
import type { ChartObservation } from '@/trends/chart-observation'
import { LineChart } from '@/trends/line-chart/line-chart'
import { ScrollView } from '@/ui/scroll-view'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

const DAY_MS = 24 * 60 * 60 * 1000

/** Results of ten years that end today's story in March 2026, the later ones closer together. */
function makeResults(count: number, known: Partial<ChartObservation> = {}): ChartObservation[] {
  return Array.from({ length: count }, (_, index) => {
    const share = count === 1 ? 1 : index / (count - 1)
    const time = Date.UTC(2026, 2, 7) - (1 - share) ** 1.5 * 3650 * DAY_MS
    const value = 6 + 3 * Math.sin(time / DAY_MS / 130) + 1.2 * Math.sin(index * 2.3)
    const isTyped = index % 9 === 4
    return {
      id: `${count}-${index}`,
      observedAt: new Date(time).toISOString().slice(0, isTyped ? undefined : 10),
      rawName: '白细胞计数',
      rawValue: value.toFixed(2),
      normalizedValue: Number(value.toFixed(2)),
      rawUnit: '10^9/L',
      normalizedUnit: '10^9/L',
      normalizedReferenceLow: 3.5,
      normalizedReferenceHigh: 9.5,
      rawReferenceRange: '3.5-9.5',
      verificationStatus: 'verified',
      hospitalName: index % 2 ? '市第一人民医院' : '仁济医院',
      sourceKind: isTyped ? 'manual_self' : 'report',
      ...known,
    }
  })
}

const blood = { refLow: 3.5, refHigh: 9.5, unit: '10^9/L' }
const density = [1.003, 1.0305, 1.012, 1.02, 1].map((normalizedValue, index) => ({
  ...makeResults(5, { normalizedReferenceLow: 1.003, normalizedReferenceHigh: 1.03 })[index]!,
  normalizedValue,
}))
/** Of these, only the number can be drawn. */
const mixed = ['<0.5', '1:160', '2+', '0.8'].map((rawValue, index) => ({
  ...makeResults(4)[index]!,
  rawValue,
  normalizedValue: null,
  chartable: rawValue !== '<0.5',
}))

const samples = {
  none: { observations: [], ...blood },
  ...Object.fromEntries(
    [1, 2, 7, 20, 40, 2000].map((count) => [count, { observations: makeResults(count), ...blood }]),
  ),
  'one day': { observations: makeResults(5, { observedAt: '2026-03-07' }), ...blood },
  density: { observations: density, refLow: 1.003, refHigh: 1.03, unit: null },
  'limit, titer, grade, number': { observations: mixed, refLow: null, refHigh: 1, unit: 'mg/L' },
}

/** The line chart with few and many values, and with those that no line can show. */
export default function LineCharts() {
  const [photo, setPhoto] = useState<string | null>(null)
  useEffect(() => void makePhoto().then(setPhoto), [])
  const withPhoto = useMemo(() => makeResults(3, { reportImageUri: photo }), [photo])
  return (
    <GestureHandlerRootView style={styles.page}>
      <ScrollView contentContainerStyle={styles.content}>
        {Object.entries({ ...samples, photo: { observations: withPhoto, ...blood } }).map(
          ([name, sample]) => (
            <View key={name} role="region" aria-label={name} style={styles.card}>
              <Text style={styles.name}>{name}</Text>
              <LineChart indicatorName="白细胞计数" {...sample} />
            </View>
          ),
        )}
      </ScrollView>
    </GestureHandlerRootView>
  )
}

async function makePhoto() {
  const paper = `${files.cacheDirectory}chart-paper.png`
  await files.writeBytes(paper, drawPaper('paper'))
  // Nobody is signed in here, and so no file of an account may be shown.
  return files.toViewUri(paper)
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: C.cream },
  content: { flexDirection: 'row', flexWrap: 'wrap', gap: L.space.lg, padding: L.space.sm },
  card: { padding: L.space.md, borderRadius: L.radius.card, backgroundColor: C.paper },
  name: { ...T.caption, color: C.inkSoft },
})

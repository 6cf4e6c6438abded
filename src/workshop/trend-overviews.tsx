import { useLocalSearchParams } from 'expo-router'
import { StyleSheet, View } from 'react-native'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { MultiResultTrendOverview } from '@/trends/tracks/multi-result-trend-overview'
import type { OverviewMode } from '@/trends/tracks/overview-model'
import { ScrollView } from '@/ui/scroll-view'
import { Text } from '@/ui/text'
import { C, T } from '@/ui/tokens'
import { trendSamples } from '@/workshop/samples/trend-samples'

/** The card of a trend for each kind of results; "?mode=tabs" shows one kind at a time. */
export default function TrendOverviews() {
  const { mode } = useLocalSearchParams<{ mode?: OverviewMode }>()
  return (
    <GestureHandlerRootView style={styles.page}>
      <ScrollView contentContainerStyle={styles.content}>
        {trendSamples.map(({ name, tracks, primaryResultType }) => (
          <View key={name} role="region" aria-label={name}>
            <MultiResultTrendOverview
              title={name}
              tracks={tracks}
              primaryResultType={primaryResultType}
              displayMode={mode}
              footer={<Text style={styles.footer}>Footer</Text>}
              onManualPointPress={() => {}}
            />
          </View>
        ))}
      </ScrollView>
    </GestureHandlerRootView>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: C.cream },
  content: { alignSelf: 'center', gap: 20, width: '100%', maxWidth: 720, padding: 20 },
  footer: { ...T.caption, color: C.inkMute },
})

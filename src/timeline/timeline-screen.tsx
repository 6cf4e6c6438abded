import { StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { TimelinePage } from '@/timeline/tab/timeline-page'
import { useTimelineOverview } from '@/timeline/tab/use-timeline-overview'
import { LoadingPlace } from '@/ui/loading-place'
import { getTabSceneTopPadding } from '@/ui/tab-bar'
import { TabScene } from '@/ui/tab-scene'
import { C } from '@/ui/tokens'

/** Everything that the person has told and collected, day by day. */
export function TimelineScreen() {
  const insets = useSafeAreaInsets()
  const { overview, hasFailed, reload } = useTimelineOverview()
  if (overview) {
    return (
      <TabScene style={[styles.scene, { paddingTop: getTabSceneTopPadding(insets.top, 16) }]}>
        <TimelinePage overview={overview} />
      </TabScene>
    )
  }
  return (
    <TabScene style={[styles.scene, styles.loading]}>
      <LoadingPlace hasFailed={hasFailed} onRetry={reload} />
    </TabScene>
  )
}

const styles = StyleSheet.create({
  scene: { backgroundColor: C.cream },
  loading: { alignItems: 'center', justifyContent: 'center' },
})

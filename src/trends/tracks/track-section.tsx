import { memo, useMemo } from 'react'
import { StyleSheet, View } from 'react-native'
import { areUnitsApart } from '@/indicators/same-unit'
import { latestPoint, trackLabel, trackMeta, type TrendRole } from '@/trends/point-texts'
import { isNearUpperLimit } from '@/trends/tracks/overview-model'
import { trendTimeDomain } from '@/trends/tracks/time-scale'
import { showsNumericYearAxis, TrackChart } from '@/trends/tracks/track-chart'
import { YearAxis } from '@/trends/tracks/year-axis'
import type { TrendPoint, TrendTrack } from '@/trends/trend-records'
import { shownUnit } from '@/trends/trend-series'
import { Text } from '@/ui/text'
import { C, T } from '@/ui/tokens'

interface TrackSectionProps {
  track: TrendTrack
  /** Where several tracks stand under each other. */
  hasHeading: boolean
  role?: TrendRole | null
  primary: boolean
  selectedPointId: string | null
  onSelect: (point: TrendPoint) => void
}

/** A track with its name and its years. */
export const TrackSection = memo(function TrackSection({
  track,
  hasHeading,
  ...chart
}: TrackSectionProps) {
  const domain = useMemo(() => trendTimeDomain(track.points), [track.points])
  const hasYears = useMemo(() => showsNumericYearAxis(track), [track])
  // Under a latest "<0.05 g/24h" nothing else tells that the line is drawn in mg/24h.
  const hasOwnUnit = hasYears && areUnitsApart(track.unitLabel, shownUnit(latestPoint(track)))
  return (
    <View style={styles.section}>
      {(hasHeading || hasOwnUnit) && <Heading track={track} />}
      <View style={hasYears && styles.line}>
        <TrackChart track={track} domain={domain} {...chart} />
        {hasYears && <YearAxis domain={domain} />}
      </View>
    </View>
  )
})

function Heading({ track }: { track: TrendTrack }) {
  return (
    <View style={styles.heading}>
      <View style={styles.nameLine}>
        <View style={[styles.dot, { backgroundColor: TYPE_COLORS[track.resultType] }]} />
        <Text style={styles.name}>{trackLabel(track)}</Text>
      </View>
      <Text numberOfLines={2} style={styles.meta}>
        {trackMeta(track)}
        {isNearUpperLimit(track) && <Text style={styles.warning}> · 接近上限</Text>}
      </Text>
    </View>
  )
}

const TYPE_COLORS = { quant: C.sage, titer: C.coral, qual: C.sageMid, history: C.inkGhost }

const styles = StyleSheet.create({
  section: { gap: 8 },
  // The drawing begins with the room that the selected value is written in.
  line: { marginTop: -8 },
  heading: { gap: 2 },
  nameLine: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  dot: { width: 7, height: 7, borderRadius: 3.5 },
  name: { ...T.compactTitle, color: C.ink },
  meta: { ...T.compactBody, fontVariant: ['tabular-nums'], color: C.inkSoft },
  warning: { color: C.amberText },
})

import type { ReactNode } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import { ChartEnds } from '@/body-signals/charts/chart-pieces'
import type { BodySignalField } from '@/body-signals/preset-signals'
import { useLargeType } from '@/ui/large-type'
import { t } from '@/ui/locale'
import { Text } from '@/ui/text'
import { C } from '@/ui/tokens'

const NAME_WIDTH = 30
const TOTAL_WIDTH = 54
const GAP = 9

interface LaneProps {
  name: string
  /** In figures, with what it counts behind it. */
  total: string
  totalUnit?: string
  alignItems?: 'center' | 'flex-end'
  /** One view for each day or month. */
  children: ReactNode
}

/** One field of a signal over the time that the chart shows. */
export function Lane({ name, total, totalUnit, alignItems = 'center', children }: LaneProps) {
  const { fontScale } = useWindowDimensions()
  const isLarge = useLargeType()
  const track = (
    <View aria-hidden style={[styles.track, isLarge && styles.below]}>
      {children}
    </View>
  )
  return (
    <View style={[styles.lane, { alignItems }, isLarge && styles.wrapped]}>
      <Text numberOfLines={1} style={[styles.name, { width: NAME_WIDTH * fontScale }]}>
        {name}
      </Text>
      {!isLarge && track}
      <Text numberOfLines={1} style={[styles.total, { width: TOTAL_WIDTH * fontScale }]}>
        <Text style={styles.figure}>{total}</Text>
        {totalUnit}
      </Text>
      {isLarge && track}
    </View>
  )
}

export function LaneEnds(ends: { start: string; end: string }) {
  const { fontScale } = useWindowDimensions()
  const besideTrack = {
    marginLeft: NAME_WIDTH * fontScale + GAP,
    marginRight: TOTAL_WIDTH * fontScale + GAP,
  }
  return (
    <View style={!useLargeType() && besideTrack}>
      <ChartEnds {...ends} />
    </View>
  )
}

export function fieldName(presetId: 'dryness' | 'diet', { key, label }: BodySignalField): string {
  const textKey = `timeline.bodySignalField_${presetId}_${key}`
  const text = t(textKey)
  return text === textKey ? label : text
}

const styles = StyleSheet.create({
  lane: { flexDirection: 'row', gap: GAP },
  wrapped: { flexWrap: 'wrap', justifyContent: 'space-between', rowGap: 3 },
  name: { fontSize: 11.5, color: C.inkSoft },
  track: { flex: 1, flexDirection: 'row', alignItems: 'flex-end', gap: 3 },
  below: { flexBasis: '100%' },
  total: {
    fontSize: 11,
    fontVariant: ['tabular-nums'],
    textAlign: 'right',
    color: C.inkMute,
  },
  figure: { fontFamily: 'HankenGrotesk_600SemiBold', color: C.ink },
})

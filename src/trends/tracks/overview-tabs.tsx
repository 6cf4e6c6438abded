import { Pressable, StyleSheet, View } from 'react-native'
import { quantTabLabel, TREND_TYPE_NAMES } from '@/trends/point-texts'
import type { TrendResultType, TrendTrack } from '@/trends/trend-records'
import { ScrollView } from '@/ui/scroll-view'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'
import { TouchSlop } from '@/ui/touch-slop'

interface ResultTabsProps {
  types: readonly { type: TrendResultType; count: number }[]
  active: TrendResultType | null
  onChoose: (type: TrendResultType) => void
}

/** One kind of results at a time. */
export function ResultTabs({ types, active, onChoose }: ResultTabsProps) {
  return (
    <View role="tablist" aria-label="按结果类型切换趋势" style={styles.types}>
      {types.map(({ type, count }) => {
        const name = type === 'history' ? '原文历史' : TREND_TYPE_NAMES[type]
        const isActive = type === active
        return (
          <Pressable
            key={type}
            role="tab"
            aria-selected={isActive}
            aria-label={`${name}，${count}次记录`}
            onPress={() => onChoose(type)}
            style={[styles.type, isActive && styles.activeType]}
          >
            <Text style={[styles.typeName, isActive && styles.activeTypeName]}>{name}</Text>
            <Text style={styles.typeCount}>{count}</Text>
          </Pressable>
        )
      })}
    </View>
  )
}

interface UnitTabsProps {
  tracks: readonly TrendTrack[]
  active: TrendTrack | undefined
  onChoose: (trackKey: string) => void
}

/** Numbers that can't be compared, one unit at a time. */
export function UnitTabs({ tracks, active, onChoose }: UnitTabsProps) {
  return (
    <ScrollView
      horizontal
      role="tablist"
      aria-label="按单位切换趋势"
      showsHorizontalScrollIndicator={false}
      style={styles.unitStrip}
      contentContainerStyle={styles.units}
    >
      {tracks.map((track) => {
        const name = quantTabLabel(track)
        const isActive = track === active
        return (
          <Pressable
            key={track.trackKey}
            role="tab"
            aria-selected={isActive}
            aria-label={`${name}，${track.count}次`}
            onPress={() => onChoose(track.trackKey)}
            style={[styles.unit, isActive && styles.activeUnit]}
          >
            <TouchSlop />
            <Text style={[styles.unitName, isActive && styles.activeUnitName]}>
              {name} · {track.count}
            </Text>
          </Pressable>
        )
      })}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  types: { flexDirection: 'row', gap: 20, borderBottomWidth: 1, borderColor: C.line },
  type: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    minHeight: L.touchMin,
    marginBottom: -1,
    borderBottomWidth: 2,
    borderColor: 'transparent',
  },
  activeType: { borderColor: C.sage },
  typeName: { ...T.bodyMed, color: C.inkSoft },
  activeTypeName: { color: C.ink },
  typeCount: { ...T.monoSm, color: C.inkMute },
  // What lies beyond a strip finds no finger.
  unitStrip: { marginVertical: -4 },
  units: { gap: 8, paddingVertical: 4 },
  unit: {
    justifyContent: 'center',
    minHeight: 36,
    paddingHorizontal: 12,
    borderRadius: L.radius.pill,
    backgroundColor: C.paperWarm,
  },
  activeUnit: { backgroundColor: C.sageSoft },
  unitName: { ...T.monoSm, color: C.inkSoft },
  activeUnitName: { color: C.sageDeep },
})

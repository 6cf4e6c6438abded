import { Pressable, StyleSheet, View } from 'react-native'
import { TREND_TYPE_NAMES } from '@/trends/point-texts'
import type { TrendResultType } from '@/trends/trend-records'
import type { UniversalTrendSummary } from '@/trends/trends-api'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'
import { TouchSlop } from '@/ui/touch-slop'

interface TrackCountSegmentsProps {
  types: readonly TrendResultType[]
  counts: UniversalTrendSummary['trackCounts']
  selected: TrendResultType
  onSelect: (type: TrendResultType) => void
}

/** Chooses of which kind of results a row shows the newest. */
export function TrackCountSegments({ types, counts, selected, onSelect }: TrackCountSegmentsProps) {
  const nameOf = (type: TrendResultType) => `${TREND_TYPE_NAMES[type]} ${counts[type]}`
  const spoken = (type: TrendResultType) => `${nameOf(type)} 条`
  return (
    <View role="tablist" aria-label={types.map(spoken).join('，')} style={styles.track}>
      {types.map((type) => (
        <Pressable
          key={type}
          role="tab"
          aria-selected={type === selected}
          aria-label={spoken(type)}
          onPress={() => onSelect(type)}
          style={[styles.segment, type === selected && styles.raised]}
        >
          <TouchSlop />
          <Text style={[styles.label, type === selected && styles.selectedLabel]}>
            {nameOf(type)}
          </Text>
        </Pressable>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  track: {
    flexDirection: 'row',
    alignSelf: 'flex-start',
    padding: 2,
    borderRadius: L.radius.pill,
    backgroundColor: C.paperWarm,
  },
  segment: {
    justifyContent: 'center',
    minHeight: 26,
    paddingHorizontal: L.space.md,
    borderRadius: L.radius.pill,
  },
  raised: { backgroundColor: C.paper, boxShadow: `0 1px 3px ${C.overlaySoft}` },
  label: { ...T.compactBody, color: C.inkSoft },
  selectedLabel: { fontWeight: '600', color: C.sageDeep },
})

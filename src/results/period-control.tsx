import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native'
import { PERIOD_OPTIONS, type PeriodKey } from '@/results/periods'
import { getAdaptiveLayout } from '@/ui/adaptive-layout'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'
import { TouchSlop } from '@/ui/touch-slop'

interface PeriodControlProps {
  selected: PeriodKey
  onSelect: (key: PeriodKey) => void
}

/** Narrows a screen to the last months or years. */
export function PeriodControl({ selected, onSelect }: PeriodControlProps) {
  const { contentWidth } = getAdaptiveLayout({ width: useWindowDimensions().width })
  return (
    <View role="radiogroup" style={[styles.track, { width: contentWidth - 40 }]}>
      {PERIOD_OPTIONS.map(({ key, label }) => (
        <Pressable
          key={key}
          role="radio"
          aria-checked={key === selected}
          onPress={() => onSelect(key)}
          style={[styles.segment, key === selected && styles.raised]}
        >
          <TouchSlop />
          <Text
            numberOfLines={1}
            style={[styles.label, key === selected ? styles.selectedLabel : null]}
          >
            {label}
          </Text>
        </Pressable>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  track: {
    flexDirection: 'row',
    alignSelf: 'center',
    maxWidth: '100%',
    padding: 3,
    borderRadius: L.radius.pill,
    backgroundColor: C.paperWarm,
  },
  segment: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: L.touchMin - 6,
    borderRadius: L.radius.pill,
  },
  raised: { backgroundColor: C.paper, boxShadow: `0 1px 3px ${C.overlaySoft}` },
  label: { ...T.bodySm, color: C.inkSoft },
  selectedLabel: { ...T.bodyMed, fontSize: T.bodySm.fontSize, color: C.ink },
})

import { Pressable, StyleSheet, useWindowDimensions, View } from 'react-native'
import { PERIOD_OPTIONS, type PeriodKey } from '@/results/periods'
import { getAdaptiveLayout } from '@/ui/adaptive-layout'
import { estimateTextWidth } from '@/ui/fitting-text'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'
import { TouchSlop } from '@/ui/touch-slop'

interface PeriodControlProps {
  selected: PeriodKey
  onSelect: (key: PeriodKey) => void
}

/** Narrows a screen to the last months or years. */
export function PeriodControl({ selected, onSelect }: PeriodControlProps) {
  const { width, fontScale } = useWindowDimensions()
  const { contentWidth } = getAdaptiveLayout({ width })
  const trackWidth = contentWidth - 40
  const share = (trackWidth - 2 * INSET) / PERIOD_OPTIONS.length
  const hasRoom = share > LONGEST_LABEL * fontScale
  return (
    <View role="radiogroup" style={[styles.track, { width: trackWidth }]}>
      {PERIOD_OPTIONS.map(({ key, label }) => (
        <Pressable
          key={key}
          role="radio"
          aria-checked={key === selected}
          onPress={() => onSelect(key)}
          style={[styles.segment, hasRoom && styles.equal, key === selected && styles.raised]}
        >
          <TouchSlop />
          <Text style={[styles.label, key === selected && styles.selectedLabel]}>{label}</Text>
        </Pressable>
      ))}
    </View>
  )
}

const INSET = 3
const LONGEST_LABEL = Math.max(
  ...PERIOD_OPTIONS.map(({ label }) => estimateTextWidth(label) * T.bodySm.fontSize),
)

const styles = StyleSheet.create({
  track: {
    flexDirection: 'row',
    alignSelf: 'center',
    maxWidth: '100%',
    padding: INSET,
    borderRadius: L.radius.pill,
    backgroundColor: C.paperWarm,
  },
  // Where the longest name would be cut off, each takes the room that it needs.
  segment: {
    flexGrow: 1,
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: L.touchMin - 6,
    borderRadius: L.radius.pill,
  },
  equal: { flexBasis: 0 },
  raised: { backgroundColor: C.paper, boxShadow: `0 1px 3px ${C.overlaySoft}` },
  label: { ...T.bodySm, color: C.inkSoft },
  selectedLabel: { ...T.bodyMed, fontSize: T.bodySm.fontSize, color: C.ink },
})

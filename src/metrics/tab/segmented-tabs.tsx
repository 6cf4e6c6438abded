import { useEffect, useRef, useState } from 'react'
import { Animated, type LayoutRectangle, Pressable, StyleSheet, View } from 'react-native'
import { H } from '@/ui/haptics'
import { easeOut } from '@/ui/motion'
import { useReduceMotionEnabled } from '@/ui/reduce-motion'
import { Text } from '@/ui/text'
import { C, L, M, T } from '@/ui/tokens'
import { TouchSlop } from '@/ui/touch-slop'

const N = L.metricsTopNav

interface SegmentedTabsProps {
  labels: readonly string[]
  active: number
  onSelect: (index: number) => void
}

/** Names the pages side by side; a pill slides to the one in view. */
export function SegmentedTabs({ labels, active, onSelect }: SegmentedTabsProps) {
  const [places, setPlaces] = useState<Readonly<Record<number, LayoutRectangle>>>({})
  const place = places[active]
  const pill = usePill(place)
  return (
    <View role="tablist" style={styles.track}>
      {place && <Animated.View style={[styles.pill, pill]} />}
      {labels.map((label, index) => {
        const isActive = index === active
        return (
          <Pressable
            key={label}
            role="tab"
            aria-selected={isActive}
            onLayout={({ nativeEvent: { layout } }) =>
              setPlaces((known) => ({ ...known, [index]: layout }))
            }
            onPress={() => {
              if (!isActive) H.selection()
              onSelect(index)
            }}
            style={styles.segment}
          >
            <TouchSlop by={L.space.sm} />
            {/* As large as all of them have room side by side. */}
            <Text maxFontSizeMultiplier={1.6} style={isActive ? styles.activeLabel : styles.label}>
              {label}
            </Text>
          </Pressable>
        )
      })}
    </View>
  )
}

function usePill(place: LayoutRectangle | undefined) {
  const still = useReduceMotionEnabled()
  const [pill] = useState(() => ({ left: new Animated.Value(0), width: new Animated.Value(0) }))
  const isPlaced = useRef(false)
  const { x, width } = place ?? {}
  useEffect(() => {
    if (x === undefined || width === undefined) return
    if (still || !isPlaced.current) {
      isPlaced.current = true
      pill.left.setValue(x)
      pill.width.setValue(width)
      return
    }
    const slide = (value: Animated.Value, toValue: number) =>
      // Widths can't be animated by the phone itself.
      Animated.timing(value, {
        toValue,
        duration: M.duration.feedback,
        easing: easeOut,
        useNativeDriver: false,
      })
    const slides = Animated.parallel([slide(pill.left, x), slide(pill.width, width)])
    slides.start()
    return () => slides.stop()
  }, [pill, x, width, still])
  return pill
}

const styles = StyleSheet.create({
  track: {
    flexDirection: 'row',
    alignSelf: 'flex-start',
    marginTop: N.marginTop,
    padding: N.segmentInset,
    borderRadius: L.radius.pill,
    backgroundColor: C.paperWarm,
  },
  pill: {
    position: 'absolute',
    top: N.segmentInset,
    height: N.segmentHeight,
    borderRadius: L.radius.pill,
    backgroundColor: C.paper,
    boxShadow: '0 1px 3px rgba(34,49,43,0.12)',
  },
  segment: {
    justifyContent: 'center',
    height: N.segmentHeight,
    paddingHorizontal: N.segmentPaddingHorizontal,
  },
  label: { ...T.metricsSegment, color: C.inkSoft },
  activeLabel: { ...T.metricsSegmentActive, color: C.ink },
})

import { Animated, Easing, StyleSheet, View } from 'react-native'
import { useLoop } from '@/ui/motion'
import { useReduceMotionEnabled } from '@/ui/reduce-motion'
import { C, L } from '@/ui/tokens'

const ringEasing = Easing.out(Easing.quad)

/** Spreads from the button that is held, again and again. */
export function ListeningRing() {
  const still = useReduceMotionEnabled()
  const spread = useLoop(still ? null : 1400, ringEasing)
  if (still) return null
  const opacity = spread.interpolate({ inputRange: [0, 1], outputRange: [0.55, 0] })
  const scale = spread.interpolate({ inputRange: [0, 1], outputRange: [1, 1.45] })
  return <Animated.View style={[styles.ring, { opacity, transform: [{ scale }] }]} />
}

const BAR_HEIGHTS = [5, 8, 6, 9, 5]
const HALF_MS = 450
const easeInOut = Easing.inOut(Easing.quad)

/** Each bar waits a little longer than the one before it, then rises and falls. */
const waves = BAR_HEIGHTS.map((height, position) => {
  const waitMs = position * 120
  const durationMs = waitMs + 2 * HALF_MS
  const easing = (share: number) => {
    const rise = Math.max(0, share * durationMs - waitMs) / HALF_MS
    return easeInOut(rise < 1 ? rise : 2 - rise)
  }
  return { height, durationMs, easing }
})

/** Says that the phone listens. */
export function WaveBars() {
  return (
    <View aria-hidden style={styles.bars}>
      {waves.map((wave, position) => (
        <WaveBar key={position} {...wave} />
      ))}
    </View>
  )
}

function WaveBar({ height, durationMs, easing }: (typeof waves)[number]) {
  const still = useReduceMotionEnabled()
  const rise = useLoop(still ? null : durationMs, easing)
  const scaleY = rise.interpolate({ inputRange: [0, 1], outputRange: [1, 2.8] })
  return <Animated.View style={[styles.bar, { height, transform: [{ scaleY }] }]} />
}

const styles = StyleSheet.create({
  ring: {
    position: 'absolute',
    inset: 0,
    borderWidth: 2,
    borderColor: C.sage,
    borderRadius: L.radius.pill,
    pointerEvents: 'none',
  },
  bars: { flexDirection: 'row', alignItems: 'center', gap: 4, height: 26 },
  bar: { width: 3, borderRadius: 1.5, backgroundColor: C.paper },
})

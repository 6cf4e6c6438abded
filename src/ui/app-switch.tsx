import { useEffect, useState } from 'react'
import {
  Animated,
  Easing,
  Pressable,
  StyleSheet,
  View,
  type StyleProp,
  type ViewStyle,
} from 'react-native'
import '@/platform/space-key'
import { H } from '@/ui/haptics'
import { useReduceMotionEnabled } from '@/ui/reduce-motion'
import { C, L, M } from '@/ui/tokens'
import { TouchSlop } from '@/ui/touch-slop'

interface AppSwitchProps {
  value?: boolean
  onValueChange?: (value: boolean) => void
  disabled?: boolean
  style?: StyleProp<ViewStyle>
  accessibilityLabel?: string
}

/** Shows the value it is given and keeps none of its own. */
export function AppSwitch({
  value = false,
  onValueChange,
  disabled = false,
  style,
  accessibilityLabel,
}: AppSwitchProps) {
  const reduceMotion = useReduceMotionEnabled()
  const [on] = useState(() => new Animated.Value(value ? 1 : 0))
  const [pressed] = useState(() => new Animated.Value(0))

  useEffect(() => {
    const toValue = value ? 1 : 0
    if (reduceMotion) return on.setValue(toValue)
    const motion = Animated.spring(on, {
      toValue,
      stiffness: 430,
      damping: 34,
      mass: 0.78,
      useNativeDriver: false,
    })
    motion.start()
    return () => motion.stop()
  }, [value, reduceMotion, on])

  function press(toValue: 0 | 1) {
    const durationMs = toValue ? M.duration.press : M.duration.selection
    Animated.timing(pressed, {
      toValue,
      duration: reduceMotion ? 0 : durationMs,
      easing: Easing.out(toValue ? Easing.quad : Easing.cubic),
      useNativeDriver: false,
    }).start()
  }
  function toggle() {
    H.toggle(!value, false)
    onValueChange?.(!value)
  }

  const shrinkTo = (scale: number) =>
    pressed.interpolate({ inputRange: [0, 1], outputRange: [1, scale] })
  const shift = on.interpolate({ inputRange: [0, 1], outputRange: [0, 24] })
  return (
    // Takes the presses that a disabled switch lets through, or the row behind it would get them.
    <Pressable accessible={false} tabIndex={-1} style={[styles.box, style]}>
      <Pressable
        role="switch"
        aria-checked={value}
        aria-label={accessibilityLabel}
        disabled={disabled}
        onPressIn={() => press(1)}
        onPressOut={() => press(0)}
        onPress={toggle}
        style={disabled && styles.disabled}
      >
        <TouchSlop by={11} />
        <Animated.View style={[styles.track, { transform: [{ scale: shrinkTo(0.98) }] }]}>
          <View style={[StyleSheet.absoluteFill, styles.off]} />
          <Animated.View style={[StyleSheet.absoluteFill, styles.on, { opacity: on }]} />
        </Animated.View>
        <Animated.View
          style={[styles.thumb, { transform: [{ translateX: shift }, { scale: shrinkTo(0.92) }] }]}
        />
      </Pressable>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  box: { width: 46, height: 22, flexShrink: 0, cursor: 'auto' },
  disabled: { opacity: 0.45 },
  track: {
    width: 46,
    height: 22,
    overflow: 'hidden',
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: 'rgba(34,49,43,0.06)',
    borderRadius: L.radius.pill,
  },
  off: { backgroundColor: C.inkGhost },
  on: { backgroundColor: C.sage },
  thumb: {
    position: 'absolute',
    top: 2,
    left: 2,
    width: 18,
    height: 18,
    borderRadius: 9,
    backgroundColor: C.paper,
    boxShadow: '0 1px 3px rgba(34,49,43,0.22)',
  },
})

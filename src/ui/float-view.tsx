import { type ReactNode, useMemo } from 'react'
import { Animated, type StyleProp, type ViewStyle } from 'react-native'
import { useSwing } from '@/ui/motion'
import { useReduceMotionEnabled } from '@/ui/reduce-motion'
import { M } from '@/ui/tokens'

interface FloatViewProps {
  children?: ReactNode
  /** How far it rises. */
  distance?: number
  /** Milliseconds up and down again. */
  duration?: number
  style?: StyleProp<ViewStyle>
}

/** Lets its children hover without end. */
export function FloatView({
  children,
  distance = 7,
  duration = M.duration.ambient,
  style,
}: FloatViewProps) {
  const still = useReduceMotionEnabled()
  const lift = useSwing(still ? null : duration / 2)
  const floating = useMemo(() => {
    const translateY = lift.interpolate({ inputRange: [0, 1], outputRange: [0, -distance] })
    return { transform: [{ translateY }] }
  }, [lift, distance])
  return <Animated.View style={[style, floating]}>{children}</Animated.View>
}

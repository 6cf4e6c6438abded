import { type ReactNode, useEffect, useRef, useState } from 'react'
import { Animated, type StyleProp, type ViewStyle } from 'react-native'
import { springBack } from '@/ui/motion'
import { useReduceMotionEnabled } from '@/ui/reduce-motion'
import { M } from '@/ui/tokens'

interface SelectionMotionProps {
  active: boolean
  children?: ReactNode
  style?: StyleProp<ViewStyle>
}

/** Answers a choice with a small bounce: pressed in when chosen, let go when not. */
export function SelectionMotion({ active, children, style }: SelectionMotionProps) {
  const still = useReduceMotionEnabled()
  const [{ scale, bouncing }] = useState(createBounce)
  const wasActive = useRef(active)
  useEffect(() => {
    if (wasActive.current === active) return
    wasActive.current = active
    if (still) return
    scale.setValue(active ? M.scale.pressed : M.scale.selectionPeak)
    springBack(scale).start()
  }, [scale, active, still])
  return <Animated.View style={[style, bouncing]}>{children}</Animated.View>
}

function createBounce() {
  const scale = new Animated.Value(1)
  return { scale, bouncing: { transform: [{ scale }] } }
}

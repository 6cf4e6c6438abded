import { useMemo } from 'react'
import { Animated, type StyleProp, type ViewStyle } from 'react-native'
import Svg, { Path } from 'react-native-svg'
import { lowerWing, upperWing } from '@/ui/brand-shapes'
import { useSwing } from '@/ui/motion'
import { useReduceMotionEnabled } from '@/ui/reduce-motion'
import { C, M } from '@/ui/tokens'

interface ButterflyMarkProps {
  size?: number
  /** Colour of the upper wings. */
  wing?: string
  /** Colour of the lower wings. */
  wingLo?: string
  anim?: 'flutter' | 'breathe'
  style?: StyleProp<ViewStyle>
}

const halfMs = { flutter: M.duration.brandFlutterHalf, breathe: M.duration.brandBreatheHalf }
/** Width and height of the mark at rest and at the other end of the beat. */
const beats = {
  flutter: { width: [1, 0.625], height: [0.969, 1.078] },
  breathe: { width: [1, 0.9140625], height: [1, 1.031] },
}
const mirrored = 'matrix(-1 0 0 1 100 0)'

/** The brand: a butterfly. */
export function ButterflyMark({
  size = 96,
  wing = C.sage,
  wingLo = C.sageDeep,
  anim,
  style,
}: ButterflyMarkProps) {
  const still = useReduceMotionEnabled()
  const beat = useSwing(anim && !still ? halfMs[anim] : null)
  const beating = useMemo(() => {
    const { width, height } = beats[anim ?? 'breathe']
    // It beats about a point just under the place where the wings meet.
    const toPivot = size * 0.02
    return {
      width: size,
      height: size,
      transform: [
        { translateY: toPivot },
        { scaleX: beat.interpolate({ inputRange: [0, 1], outputRange: width }) },
        { scaleY: beat.interpolate({ inputRange: [0, 1], outputRange: height }) },
        { translateY: -toPivot },
      ],
    }
  }, [beat, anim, size])
  return (
    <Animated.View style={[style, beating]} aria-hidden>
      <Svg width={size} height={size} viewBox="0 0 100 100">
        <Path d={upperWing} fill={wing} />
        <Path d={upperWing} fill={wing} transform={mirrored} />
        <Path d={lowerWing} fill={wingLo} />
        <Path d={lowerWing} fill={wingLo} transform={mirrored} />
      </Svg>
    </Animated.View>
  )
}

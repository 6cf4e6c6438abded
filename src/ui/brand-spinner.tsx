import { useMemo, useState } from 'react'
import { Animated, Easing, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useLoop } from '@/ui/motion'
import { useReduceMotionEnabled } from '@/ui/reduce-motion'
import { C } from '@/ui/tokens'

interface BrandSpinnerProps {
  size?: number | 'small' | 'large'
  color?: string
  style?: StyleProp<ViewStyle>
}

/** Shows that something is under way. */
export function BrandSpinner({ size = 20, color = C.sage, style }: BrandSpinnerProps) {
  const px = typeof size === 'number' ? size : size === 'large' ? 34 : 18
  return <IosStyleSpinner px={px} color={color} style={style} />
}

interface IosStyleSpinnerProps {
  px: number
  color: string
  style?: StyleProp<ViewStyle>
}

function IosStyleSpinner({ px, color, style }: IosStyleSpinnerProps) {
  const still = useReduceMotionEnabled()
  const angle = useLoop(still ? null : 900, Easing.linear)
  const [turning] = useState(() => ({
    transform: [
      { rotate: angle.interpolate({ inputRange: [0, 1], outputRange: ['0deg', '360deg'] }) },
    ],
  }))
  const spokes = useMemo(() => layOutSpokes(px, color, still), [px, color, still])
  return (
    <Animated.View role="progressbar" style={[{ width: px, height: px }, style, turning]}>
      {spokes.map((spoke, index) => (
        <View key={index} style={[styles.spoke, spoke]} />
      ))}
    </Animated.View>
  )
}

function layOutSpokes(px: number, color: string, still: boolean) {
  const width = Math.max(2, Math.round(px * 0.11))
  const height = Math.max(4, Math.round(px * 0.28))
  const fromCentre = (px - height) / 2
  return Array.from({ length: 8 }, (_, index) => ({
    left: (px - width) / 2,
    top: fromCentre,
    width,
    height,
    borderRadius: width / 2,
    backgroundColor: color,
    opacity: still ? 0.4 : 1 - (index / 8) * 0.72,
    transform: [{ rotate: `${index * 45}deg` }, { translateY: -fromCentre }],
  }))
}

const styles = StyleSheet.create({ spoke: { position: 'absolute' } })

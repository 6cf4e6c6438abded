import glowHalo from '@assets/images/glow-halo.png'
import { Image, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'

interface SoftGlowProps {
  size?: number
  style?: StyleProp<ViewStyle>
}

/**
 * A light behind the butterfly. It takes no room: a parent that centres its children has it in its
 * middle, behind all that follow.
 */
export function SoftGlow({ size = 360, style }: SoftGlowProps) {
  return (
    <View style={[styles.glow, style]} aria-hidden>
      <Image source={glowHalo} resizeMode="contain" style={{ width: size, height: size }} />
    </View>
  )
}

const styles = StyleSheet.create({ glow: { position: 'absolute', pointerEvents: 'none' } })

import type { ReactNode } from 'react'
import { Animated, Pressable, StyleSheet } from 'react-native'
import { useSwitchMotion } from '@/ui/motion'
import { AnimatedText } from '@/ui/text'
import { C, L, M, T } from '@/ui/tokens'
import { TouchSlop } from '@/ui/touch-slop'

interface ChipProps {
  label: string
  active?: boolean
  variant?: 'default' | 'alert'
  icon?: ReactNode
  /** Where several have to stand in one line of a small phone. */
  narrow?: boolean
  onPress?: () => void
}

/** One of several short choices. */
export function Chip({
  label,
  active = false,
  variant = 'default',
  icon,
  narrow = false,
  onPress,
}: ChipProps) {
  const motion = useSwitchMotion(active, M.duration.selection, false)
  const face = variant === 'alert' ? C.coral : C.sage
  const between = (off: string | number, on: string | number) =>
    motion.interpolate({ inputRange: [0, 1], outputRange: [off, on] as string[] })
  return (
    <Pressable
      role="checkbox"
      aria-checked={active}
      onPress={onPress}
      style={({ pressed }) => pressed && styles.pressed}
    >
      {onPress && <TouchSlop />}
      <Animated.View
        style={[
          styles.chip,
          narrow && styles.narrow,
          {
            borderWidth: between(1, 1.5),
            borderColor: between(C.line, face),
            backgroundColor: between(C.paper, face),
          },
        ]}
      >
        {icon}
        <AnimatedText style={[styles.label, { color: between(C.ink, C.paper) }]}>
          {label}
        </AnimatedText>
      </Animated.View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  pressed: { opacity: 0.72 },
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 5,
    minHeight: 36,
    paddingHorizontal: 14,
    borderRadius: L.radius.pill,
  },
  narrow: { paddingHorizontal: 10 },
  label: T.bodySm,
})

import type { ReactNode } from 'react'
import { Pressable, type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import { SelectionMotion } from '@/ui/selection-motion'
import { L } from '@/ui/tokens'

interface ChoiceButtonProps {
  label: string
  active: boolean
  onPress: () => void
  /** Where it stands among its neighbours. */
  place?: StyleProp<ViewStyle>
  style?: StyleProp<ViewStyle>
  children: ReactNode
}

/** What all choices of the check-in have in common: how they answer a finger, and what they are read out as. */
export function ChoiceButton({
  label,
  active,
  onPress,
  place,
  style,
  children,
}: ChoiceButtonProps) {
  return (
    <SelectionMotion active={active} style={place}>
      <Pressable
        role="checkbox"
        aria-checked={active}
        aria-label={label}
        onPress={onPress}
        style={({ pressed }) => [style, pressed && styles.pressed]}
      >
        {children}
      </Pressable>
    </SelectionMotion>
  )
}

const { pressedOpacityAndroid, pressedScale } = L.todayCheckInFeedback

const styles = StyleSheet.create({
  pressed: { opacity: pressedOpacityAndroid, transform: [{ scale: pressedScale }] },
})

import { Pressable } from 'react-native'
import { manualMetricEntryStyles as styles } from '@/trends/manual-entry/manual-metric-entry-styles'
import { Text } from '@/ui/text'
import { TouchSlop } from '@/ui/touch-slop'

interface ChoiceChipProps {
  label: string
  /** Given where the chips are one choice; others only fill in a field. */
  isSelected?: boolean
  onPress: () => void
}

export function ChoiceChip({ label, isSelected, onPress }: ChoiceChipProps) {
  return (
    <Pressable
      role={isSelected === undefined ? 'button' : 'radio'}
      aria-checked={isSelected}
      onPress={onPress}
      style={({ pressed }) => [
        styles.chip,
        isSelected && styles.selected,
        pressed && styles.pressed,
      ]}
    >
      <TouchSlop />
      <Text numberOfLines={1} style={[styles.chipLabel, isSelected && styles.selectedChoice]}>
        {label}
      </Text>
    </Pressable>
  )
}

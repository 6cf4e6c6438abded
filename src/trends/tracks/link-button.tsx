import { Pressable, StyleSheet } from 'react-native'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface LinkButtonProps {
  label: string
  spoken: string
  onPress: () => void
}

/** Leads from a value or a trend to more about it. */
export function LinkButton({ label, spoken, onPress }: LinkButtonProps) {
  return (
    <Pressable
      role="button"
      aria-label={spoken}
      onPress={onPress}
      style={({ pressed }) => [styles.link, pressed && styles.pressed]}
    >
      <Text style={styles.text}>{label}</Text>
      <Text style={styles.text}>›</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  link: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: 8,
    minHeight: L.touchMin,
  },
  pressed: { opacity: 0.72 },
  text: { ...T.compactTitle, color: C.sageDeep },
})

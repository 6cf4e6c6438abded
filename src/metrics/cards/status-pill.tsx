import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { Text } from '@/ui/text'

const SIZES = {
  sm: { fontSize: 11, paddingVertical: 3, paddingHorizontal: 9, dot: 5 },
  md: { fontSize: 13, paddingVertical: 4, paddingHorizontal: 11, dot: 6 },
}

interface StatusPillProps {
  label: string
  /** Six digits after "#". */
  color: string
  bg?: string
  dot?: boolean
  size?: keyof typeof SIZES
  style?: StyleProp<ViewStyle>
}

export function StatusPill({ label, color, bg, dot = false, size = 'sm', style }: StatusPillProps) {
  const { fontSize, dot: diameter, ...padding } = SIZES[size]
  return (
    <View style={[styles.pill, padding, { backgroundColor: bg ?? `${color}18` }, style]}>
      {dot && (
        <View
          style={{
            width: diameter,
            height: diameter,
            borderRadius: diameter / 2,
            backgroundColor: color,
          }}
        />
      )}
      <Text style={[styles.label, { fontSize, color }]}>{label}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: 5,
    borderRadius: 100,
  },
  label: { fontWeight: '600' },
})

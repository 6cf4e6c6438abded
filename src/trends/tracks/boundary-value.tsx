import { StyleSheet, type TextProps, View } from 'react-native'
import { splitBoundaryValue } from '@/trends/point-texts'
import { Text } from '@/ui/text'
import { C, L } from '@/ui/tokens'

/** A measured value. The "<" of "<0.5" stands in a badge, for it is easily overlooked. */
export function BoundaryValue({ children, ...props }: TextProps & { children: string }) {
  const boundary = splitBoundaryValue(children)
  if (!boundary) return <Text {...props}>{children}</Text>
  return (
    <View style={styles.value}>
      <View style={styles.badge}>
        <Text style={styles.operator}>{boundary.operator}</Text>
      </View>
      <Text {...props}>{boundary.value}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  value: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  badge: {
    alignItems: 'center',
    minWidth: 20,
    paddingHorizontal: 4,
    borderWidth: 1,
    borderColor: C.inkGhost,
    borderRadius: L.radius.chip,
  },
  operator: {
    fontFamily: 'HankenGrotesk_600SemiBold',
    fontSize: 12,
    lineHeight: 16,
    color: C.inkSoft,
  },
})

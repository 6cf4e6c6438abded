import type { ReactNode } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { RowArrow } from '@/ui/row-arrow'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface FormRowProps {
  label: string
  value: string
  icon?: ReactNode
  /** A short word after the value, shown with both of its colours only. */
  tag?: string
  tagBg?: string
  tagC?: string
  last?: boolean
  onPress: () => void
}

/** One line of a report's head: what it says, and the way to correct it. */
export function FormRow({ label, value, icon, tag, tagBg, tagC, last, onPress }: FormRowProps) {
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={({ pressed }) => [styles.row, last && styles.last, pressed && styles.pressed]}
    >
      <Text style={styles.label}>{label}</Text>
      <View style={styles.content}>
        {icon}
        <Text numberOfLines={2} style={styles.value}>
          {value || '—'}
        </Text>
        {tag && tagBg && tagC && (
          <Text style={[styles.tag, { backgroundColor: tagBg, color: tagC }]}>{tag}</Text>
        )}
      </View>
      <RowArrow />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: L.space.md,
    minHeight: L.touchMin,
    paddingHorizontal: L.space.lg,
    paddingVertical: L.space.sm,
    borderBottomWidth: StyleSheet.hairlineWidth,
    borderBottomColor: C.line,
  },
  last: { borderBottomWidth: 0 },
  pressed: { backgroundColor: C.sageSoft },
  label: { ...T.bodySm, width: 72, color: C.inkSoft },
  content: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: L.space.sm },
  value: { ...T.bodyMed, flexShrink: 1, color: C.ink },
  tag: {
    ...T.label,
    flexShrink: 0,
    letterSpacing: 0,
    overflow: 'hidden',
    paddingHorizontal: L.space.sm,
    paddingVertical: 3,
    borderRadius: L.radius.chip,
  },
})

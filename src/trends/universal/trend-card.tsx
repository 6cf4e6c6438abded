import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Text } from '@/ui/text'
import { C, L, T } from '@/ui/tokens'

interface TrendCardProps {
  title: string
  hint?: string
  /** Without a frame of its own, for within another card. */
  flat?: boolean
  children: ReactNode
}

/** One part of a trend's screen, under its own title. */
export function TrendCard({ title, hint, flat = false, children }: TrendCardProps) {
  return (
    <View style={[styles.card, !flat && styles.frame]}>
      <View style={styles.head}>
        <Text role="heading" style={styles.title}>
          {title}
        </Text>
        {hint && <Text style={styles.hint}>{hint}</Text>}
      </View>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: L.space.md },
  frame: {
    padding: 18,
    borderWidth: 1,
    borderColor: C.lineSoft,
    borderRadius: L.radius.card,
    backgroundColor: C.paper,
  },
  head: { gap: L.space.xxs },
  title: { ...T.bodyMed, color: C.ink },
  hint: { ...T.caption, lineHeight: 18, color: C.inkSoft },
})

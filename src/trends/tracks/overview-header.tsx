import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Text } from '@/ui/text'
import { C, T } from '@/ui/tokens'

interface OverviewHeaderProps {
  title: string | null
  description?: string
  subtitle: string
  children?: ReactNode
}

export function OverviewHeader({ title, description, subtitle, children }: OverviewHeaderProps) {
  return (
    <View style={styles.header}>
      <View style={styles.titles}>
        {title && (
          <Text role="heading" style={styles.title}>
            {title}
          </Text>
        )}
        {description && <Text style={styles.description}>{description}</Text>}
        <Text style={styles.subtitle}>{subtitle}</Text>
      </View>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'flex-start', gap: 12 },
  titles: { flex: 1, gap: 3 },
  title: { ...T.cardTitle, color: C.ink },
  description: { ...T.caption, lineHeight: 18, color: C.inkSoft },
  subtitle: { ...T.caption, fontVariant: ['tabular-nums'], color: C.inkSoft },
})
